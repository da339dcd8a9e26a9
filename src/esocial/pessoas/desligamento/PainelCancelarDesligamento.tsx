/*
 * Lets the user ask for the exclusion of a termination already in the eSocial. The plan, worked
 * out from the person on every render, decides what shows: the travas, the notice that the
 * exclusion was already asked for, or the form with the reason. Submitting only places the
 * request; according to the texts, the ficha comes back when the government accepts.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Coluna, Notas, PedidoComMotivo, Travas } from '../pecas'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { planoDoCancelamentoDoDesligamento } from './planoDoCancelamento'

export function PainelCancelarDesligamento({ pessoa }: PropsDaPessoa) {
  const { desligamento, travas, avisos, fichaVolta, jaPedida } = planoDoCancelamentoDoDesligamento(pessoa)
  async function cancelar(motivo: string) {
    const { id: funcionarioId, empresaId = '' } = pessoa.ficha
    // The import inside typeof is a type only: it checks the request against the server action
    // without bringing server code into the browser.
    await pedirAoEsocial<typeof import('./servidor/cancelarDesligamento.acao')>({
      acao: 'cancelarDesligamento',
      empresaId,
      funcionarioId,
      motivo,
    })
    // The returned text follows fichaVolta, as does the paragraph above the form, so the promise
    // made before and after the request is the same.
    return fichaVolta
      ? 'Exclusão do desligamento pedida. Quando o governo aceitar, a ficha volta sozinha (com a lotação e o rosto).'
      : 'Exclusão do desligamento pedida (no teste a ficha não muda).'
  }
  // The travas win over jaPedida: with any trava present, neither the notice nor the form shows.
  // The form needs both an empty list and no earlier request.
  return (
    <Coluna>
      {desligamento && (
        <p className="break-words">
          Desligamento no eSocial: {diaBr(desligamento.dtDeslig)}
          {desligamento.recibo && ` (recibo ${desligamento.recibo})`}
        </p>
      )}
      <Travas travas={travas} />
      {!travas.length && jaPedida && <Aviso gravidade="info">A exclusão já foi pedida: espere o retorno.</Aviso>}
      {!travas.length && !jaPedida && (
        <>
          <p>
            Vai ao governo a exclusão do desligamento (S-3000).
            {fichaVolta
              ? ' Quando ele aceitar, a ficha volta a Ativo, sem data de saída, e a lotação e o rosto que a saída desligou voltam.'
              : ' No teste a ficha não muda (é uma pessoa de verdade).'}
          </p>
          <Notas notas={avisos} />
          <PedidoComMotivo
            perigoso
            rotulo="Motivo (vai no S-3000 e na trilha)"
            exemplo="Ex.: desligamento lançado por engano — a pessoa continua"
            botao="Cancelar o desligamento no eSocial"
            aoPedir={cancelar}
          />
        </>
      )}
    </Coluna>
  )
}
