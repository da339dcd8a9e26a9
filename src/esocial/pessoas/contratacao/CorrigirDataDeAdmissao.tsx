/*
 * Lets the user carry a corrected admission date from the ficha to the eSocial. The plan from
 * planoDaDataDeAdmissao supplies both dates, the locks, the payroll events to exclude and the
 * notices; any lock hides the steps and the request form. Confirming sends a reason to the server
 * action, which answers with the exclusions it made.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { Coluna, Notas, PedidoComMotivo, Travas } from '../pecas'
import { type PropsDaPessoa, useFechamentos } from '../usePessoaNoEsocial'
import { planoDaDataDeAdmissao } from './planos'

export function CorrigirDataDeAdmissao({ pessoa }: PropsDaPessoa) {
  const { id: funcionarioId, empresaId = '' } = pessoa.ficha
  const { data: fechamentos, carregando } = useFechamentos(empresaId)
  // The plan needs the closings to find closed months, so it is not computed until they have
  // loaded.
  if (carregando) return <Esqueleto linhas={3} />
  const { admissao, nova, travas, excluir, avisos } = planoDaDataDeAdmissao({ ...pessoa, fechamentos })
  async function levar(motivo: string) {
    // The import is only a type argument, so it is erased and no server code enters this module.
    // The request carries ids and the reason, not the plan shown on screen.
    const { exclusoes } = await pedirAoEsocial<typeof import('./servidor/alterarDataDeAdmissao.acao')>({
      acao: 'alterarDataDeAdmissao',
      empresaId,
      funcionarioId,
      motivo,
    })
    // Counts what the server returned, not the list on screen: two exclusions add "2 exclusão(ões)
    // da folha e ", none leaves just the rectification.
    const daFolha = exclusoes.length ? `${exclusoes.length} exclusão(ões) da folha e ` : ''
    return `Correção da data de admissão pedida: ${daFolha}a retificação da admissão, na fila para o governo.`
  }
  return (
    <Coluna>
      <p>
        Na ficha: {diaBr(nova) || '—'} · no eSocial: {diaBr(admissao?.dtAdm) || '—'}{' '}
        <LinkDeRota to={`/app/funcionarios?ficha=${funcionarioId}&aba=contrato`}>corrigir a data na ficha</LinkDeRota>
      </p>
      <p>
        A data nova é a da ficha: corrija lá primeiro. Aqui o sistema leva a data ao eSocial pela retificação da
        admissão (o caminho do manual do governo — nunca excluir e mandar de novo).
      </p>
      <Travas travas={travas} />
      {!travas.length && (
        <>
          {excluir.length > 0 && (
            <div>
              Antes, saem do governo (nesta ordem):
              <ol className="list-decimal pl-5">
                {excluir.map(({ id, codigo, competencia, jaPedida }) => (
                  <li key={id}>
                    {codigo === 'S-1210' ? 'Pagamento' : 'Remuneração'} de {mesBr(competencia) || competencia}
                    {jaPedida && ' (exclusão já pedida)'}
                  </li>
                ))}
              </ol>
            </div>
          )}
          <p>Depois: a retificação da admissão com a data {diaBr(nova)}.</p>
          <Notas notas={avisos} />
          <PedidoComMotivo
            rotulo="Motivo (vai na trilha e nas exclusões)"
            exemplo="Ex.: a pessoa começou em 03/11, não em 15/09"
            botao="Levar a nova data ao eSocial"
            aoPedir={levar}
          />
        </>
      )}
    </Coluna>
  )
}
