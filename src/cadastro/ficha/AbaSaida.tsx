/*
 * Handles the end of an employee's contract: setting the last working day, concluding the
 * departure once that day has passed, and undoing it or readmitting the person. The saved record
 * chooses one of three views, for a cancelled hiring, someone who has left, or the date form. The
 * result of concluding is held in the outer component, so it survives the switch from the form to
 * the view of those who have left. The settlement block follows below and shares the form's date
 * field.
 */
import { useState } from 'react'
import { AcertoDaFicha } from '@/afastamentos/rescisao/AcertoDaFicha'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { concluirDesligamento } from '../lista/acoesEmMassa'
import { podeSerReadmitida } from '../readmissao'
import type { AvisoDaAcao } from '../saida/avisoDaSaida'
import { podeTirarFichas } from '../saida/direitos'
import { dicaDaSaida } from '../saida/ultimoDia'
import { dataDaSaida, estaAtiva, SITUACAO_ATIVO } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { JanelaDaReadmissao } from './JanelaDaReadmissao'
import type { PropsDaAba } from './tipos'

/** Quem já saiu: o dia, e a volta de um desligamento feito por engano. */
function JaSaiu({ ficha, guardada }: PropsDaAba & { guardada: Funcionario }) {
  const { ator } = useAuth()
  const { gravar } = useGravacao()
  // The window is mounted while this is true, so closing it discards its state and the next
  // opening starts afresh.
  const [readmitindo, setReadmitindo] = useState(false)
  const saida = dataDaSaida(guardada)

  // Returns null when the question is declined, before anything is written, and an empty string
  // once the write is done. The success text goes to gravarAgora, so none is returned.
  async function reabrir(): Promise<string | null> {
    const confirmou = await pedirConfirmacao({
      titulo: 'Reabrir a ficha?',
      mensagem:
        'Serve para um desligamento feito por engano. A pessoa volta ao quadro sem posto e sem rosto no relógio: ponha-os de novo. Quem foi recontratado se readmite, com outra admissão.',
      tom: 'atencao',
      confirmar: 'Reabrir a ficha',
    })
    if (!confirmou) return null
    // Status and date go in the same write, so the record is not left active with its old leaving
    // day still filled in.
    await ficha.gravarAgora({ status: SITUACAO_ATIVO, desligamentoEm: '' }, 'Ficha reaberta.')
    return ''
  }

  // Reopening is offered to editors when no rescisaoId ties the record to a settlement.
  // Readmission depends on a different permission and on podeSerReadmitida for today, so either
  // button can appear without the other.
  return (
    <Aviso
      gravidade="info"
      acoes={
        <>
          {ficha.pode.editar && !guardada.rescisaoId && (
            <Botao variante="escritorio" onClick={() => void gravar(reabrir, 'reabrir a ficha')}>
              Reabrir a ficha
            </Botao>
          )}
          {podeSerReadmitida(guardada, diaDeHoje()) && podeTirarFichas(ator) && (
            <Botao variante="escritorio" onClick={() => setReadmitindo(true)}>
              Readmitir
            </Botao>
          )}
        </>
      }
    >
      {saida ? `O último dia trabalhado foi ${diaBr(saida)}.` : 'Desligado, sem o dia da saída na ficha.'}
      {readmitindo && (
        <JanelaDaReadmissao
          guardada={guardada}
          cargos={ficha.parametros.cargos}
          aoFechar={() => setReadmitindo(false)}
        />
      )}
    </Aviso>
  )
}

export function AbaSaida({ ficha }: PropsDaAba) {
  const { guardada, form, mudar, erros, pode } = ficha
  const { ator } = useAuth()
  const { gravar, gravando: concluindo } = useGravacao()
  // Diz o que ainda está com a pessoa: fica à vista até ser lido.
  const [feito, setFeito] = useState<AvisoDaAcao | null>(null)
  const hoje = diaDeHoje()
  // Read from the saved record, not from the form: a date typed but not yet saved does not offer
  // the conclusion.
  const marcada = guardada && dataDaSaida(guardada)
  // The comparison is strict because the person still works on the last day. With the 10th as last
  // day, the button appears from the 11th.
  const aConcluir = marcada && marcada < hoje && podeTirarFichas(ator)

  // A refusal can arrive as a notice of type 'error' rather than as an exception, so the notice is
  // stored in both cases and null is returned for the failed one. If the call rejects instead,
  // setFeito is not reached and the rejection goes to gravar.
  const concluir = (daFicha: Funcionario) =>
    gravar(async () => {
      const aviso = await concluirDesligamento(daFicha)
      setFeito(aviso)
      return aviso.tipo === 'error' ? null : ''
    })

  // Built once because two branches show it: beside the form when the conclusion failed, and above
  // JaSaiu when success has made the record inactive.
  const aviso = feito && (
    <Aviso gravidade={feito.tipo === 'error' ? 'impede' : 'certo'} papel="alert">
      {feito.texto}
    </Aviso>
  )
  // Cancellation is tested first, so it wins over the active status. A record not saved yet falls
  // through to the form. A rescisaoId locks the date field there, but the settlement block stands
  // outside that fieldset and is not disabled by it.
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      {guardada?.contratacaoCancelada ? (
        <Aviso gravidade="info">
          A contratação foi cancelada: não há saída a registrar. Um Admin desfaz o cancelamento na aba Contrato.
        </Aviso>
      ) : guardada && !estaAtiva(guardada) ? (
        <>
          {aviso}
          <JaSaiu ficha={ficha} guardada={guardada} />
        </>
      ) : (
        <fieldset disabled={!pode.editar || !!guardada?.rescisaoId}>
          <SecaoDoFormulario
            id="saida"
            titulo="Saída da empresa"
            descricao="Com o dia marcado a pessoa fica em aviso: trabalha até ele, e os vales param depois."
          >
            <CampoForm
              label="Último dia trabalhado"
              hint={dicaDaSaida(form, hoje)}
              error={erros.desligamentoEm}
              className="max-w-56"
            >
              <CampoData value={form.desligamentoEm ?? ''} aoMudar={dia => mudar({ desligamentoEm: dia })} />
            </CampoForm>
            {aviso}
            {aConcluir && (
              <Aviso
                acoes={
                  <Botao variante="secundario" disabled={concluindo} onClick={() => void concluir(guardada)}>
                    {concluindo ? 'Concluindo…' : 'Concluir desligamento'}
                  </Botao>
                }
              >
                O último dia já passou. Concluir tira a pessoa do posto e do relógio de ponto.
              </Aviso>
            )}
          </SecaoDoFormulario>
        </fieldset>
      )}
      {guardada && pode.lerTudo && (
        <AcertoDaFicha
          func={guardada}
          desligamento={form.desligamentoEm}
          aoMudarOUltimoDia={desligamentoEm => mudar({ desligamentoEm })}
        />
      )}
    </SecaoDaPagina>
  )
}
