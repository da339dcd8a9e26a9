/*
 * Draws the part of the night's report that deals with occurrences: the theft question, the list
 * of what was registered and a form for what was left out. The theft answer goes through
 * relatorio.mudar, while a late occurrence is written on its own by registrarOcorrencia and is not
 * added to the list here, which is drawn from relatorio.ocorrencias. Both the unfinished revision
 * and the unfinished new text are held under keys that carry the event id, so drafts of two nights
 * do not mix.
 */
import { agoraEmMs, paraISO } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { instanteDaNoite } from '../lancar/foraDaHora'
import { agruparOcorrencias } from '../ocorrencias/agruparOcorrencias'
import { usePelaMetade } from '../ocorrencias/usePelaMetade'
import type { Evento } from '../tipos'
import { PerguntaSimOuNao } from './EtapaDoFechamento'
import { OcorrenciaNoRelatorio, type TextoEmEdicao } from './OcorrenciaNoRelatorio'
import { fraseDoRegistro, marcaDePosterior, registrarOcorrencia } from './registrarOcorrencia'
import type { RelatorioNaTela } from './useRelatorioDaNoite'

/**
 * Counted after trimming: " ab " has two characters and keeps the button disabled.
 */
const MENOR_TEXTO = 3

interface Props {
  evento: Evento
  relatorio: RelatorioNaTela
}

/** O que ficou por registrar: entra com a hora do fato e a marca de que veio depois. */
function AcrescentarOcorrencia({ evento }: Pick<Props, 'evento'>) {
  const { ator } = useAuth()
  const notify = useToast()
  // Text and hour live in one object, so each field's handler passes the other value along with
  // its own.
  const [{ texto, hora }, setForm] = usePelaMetade(`posterior ${evento.id}`, { texto: '', hora: '' })
  const { gravar, gravando } = useGravacao()
  // An hour picked without any text does not count as unsaved work.
  usePerguntaAoSair({ alterada: !!texto.trim(), salvando: gravando })

  async function acrescentar() {
    const agora = agoraEmMs()
    // An empty hour, or one that instanteDaNoite cannot turn into an instant, falls back to the
    // present moment.
    const doFato = (hora && instanteDaNoite(evento, hora)) || agora
    // A fact cannot be later than now. When the fallback was used both values are equal, so the
    // check passes and the message is shown just for an hour that was typed.
    if (doFato > agora) return notify(`Ainda não são ${hora}. Confira a hora da ocorrência.`, 'error')
    const posterior = marcaDePosterior(evento, agora)
    const feito = await gravar(async () => {
      // The late mark is spread last and was worked out from the same agora as the check above, so
      // both judge one moment.
      const desfecho = await registrarOcorrencia(evento, {
        texto,
        autorNome: ator?.nome ?? '',
        em: paraISO(doFato),
        ...posterior,
      })
      return desfecho.rejeitado
        ? null
        : fraseDoRegistro(
            desfecho,
            `Ocorrência acrescentada.${posterior.acrescentadaDepois ? ' Ela sai no relatório marcada como registro posterior.' : ''}`,
          )
    }, 'gravar a ocorrência')
    // Cleared on a truthy result alone; otherwise the typed text and hour stay for another try.
    if (feito) setForm({ texto: '', hora: '' })
  }

  return (
    <div className="flex flex-col gap-3 border-t border-slate-200 pt-4">
      <CampoForm label="Faltou registrar alguma?">
        <CaixaDeTexto
          rows={2}
          maxLength={4_000}
          placeholder="O que aconteceu"
          value={texto}
          aoMudar={novo => setForm({ texto: novo, hora })}
        />
      </CampoForm>
      <div className="flex items-end gap-3">
        <CampoForm label="Hora do fato" className="w-28">
          <CampoHora value={hora} aoMudar={nova => setForm({ texto, hora: nova })} />
        </CampoForm>
        <Botao
          variante="secundario"
          disabled={gravando || texto.trim().length < MENOR_TEXTO}
          onClick={() => void acrescentar()}
        >
          Acrescentar ocorrência
        </Botao>
      </div>
    </div>
  )
}

export function OcorrenciasNoRelatorio({ evento, relatorio }: Props) {
  // One state serves the whole list, so a single revision is open at a time and opening another
  // replaces it.
  const [emEdicao, setEmEdicao] = usePelaMetade<TextoEmEdicao | null>(`revisão ${evento.id}`, null)
  const { f, ocorrencias, mudar } = relatorio
  usePerguntaAoSair({ alterada: !!emEdicao, salvando: false })
  return (
    <>
      <PerguntaSimOuNao
        pergunta="Houve furto no local?"
        resposta={f.houveFurto}
        aoResponder={houveFurto => mudar({ houveFurto })}
      />
      {!ocorrencias.length && (
        <p role="status" className="text-sm text-slate-600">
          {relatorio.lendoOcorrencias ? 'Lendo as ocorrências…' : 'Nenhuma ocorrência foi registrada nesta noite.'}
        </p>
      )}
      <ul className="flex flex-col gap-3">
        {agruparOcorrencias(ocorrencias).map(grupo => (
          <OcorrenciaNoRelatorio
            key={grupo.ocorrencia.id}
            grupo={grupo}
            relatorio={relatorio}
            emEdicao={emEdicao}
            aoEditar={setEmEdicao}
          />
        ))}
      </ul>
      <AcrescentarOcorrencia evento={evento} />
    </>
  )
}
