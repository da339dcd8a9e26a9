/*
 * Lists the answers of one area in the order of its questions, each in a collapsible section, and
 * closes with the titles of what is still missing. Answers are matched to questions by
 * `perguntaId`, then `ValorRespondido` picks a layout from the state and shape of the value. The
 * fields are printed through `camposPreenchidos`, which also feeds the printed term, so screen and
 * paper read alike. `nomes` is handed down unchanged to turn stored ids into names.
 */
import { dataHoraBr, quantidadeComNome } from '@/data/calendario/textos'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { RespostaDaPergunta } from '../../colecoes'
import { perguntasDaArea } from '../../questionario'
import type { AreaDaImplantacao, PerguntaDaImplantacao, Valores } from '../../tipos'
import { camposPreenchidos } from '../termo'
import { SecaoRecolhivel } from './SecaoRecolhivel'

/**
 * From the id of a company or list item to the name shown for it.
 */
type Nomes = ReadonlyMap<string, string>

interface PropsDosValores {
  pergunta: PerguntaDaImplantacao
  valores: Valores
  nomes: Nomes
}

const CamposRespondidos = ({ pergunta, valores, nomes }: PropsDosValores) => (
  <dl className="flex flex-wrap gap-x-5 gap-y-1 text-sm">
    {camposPreenchidos(pergunta, valores, nomes).map(({ id, rotulo, texto }) => (
      <div key={id} className="min-w-0">
        <dt className="inline text-slate-600">{rotulo}: </dt>
        <dd className="inline break-words text-slate-900">{texto}</dd>
      </div>
    ))}
  </dl>
)

interface PropsDaResposta {
  pergunta: PerguntaDaImplantacao
  resposta: RespostaDaPergunta
  nomes: Nomes
}

/**
 * Calls itself once when a "don't know" answer still carries a value. The copy with `naoSei:
 * false` is what ends the recursion: without it the same branch would run again forever.
 */
function ValorRespondido({ pergunta, resposta, nomes }: PropsDaResposta) {
  const { valor, naoSei, nota } = resposta
  // This test comes before those on the value, so that something written earlier is shown under
  // its warning and not as a valid answer.
  if (naoSei)
    return (
      <div className="flex flex-col gap-2">
        <p className="text-sm">
          <i>Não sabe — ver com o contador</i>
          {nota && `: ${nota}`}
        </p>
        {valor && (
          <>
            <p className="text-sm text-slate-600">O que já tinha escrito não entra no sistema:</p>
            <ValorRespondido pergunta={pergunta} resposta={{ ...resposta, naoSei: false }} nomes={nomes} />
          </>
        )}
      </div>
    )
  // The record exists but its value is empty, which differs from a question never answered: that
  // one has no record and gets no section.
  if (!valor) return <p className="text-sm text-slate-600">A resposta foi apagada.</p>
  if (valor.forma === 'unica') return <CamposRespondidos pergunta={pergunta} valores={valor.valores} nomes={nomes} />
  // Brings lists and per-company answers to one form so that a single block can draw both. List
  // items have no title; a company whose id is not in `nomes` is labelled as removed, and its
  // missing values become an empty object.
  const conjuntos =
    valor.forma === 'lista'
      ? valor.itens.map(({ _id, valores }) => ({ id: _id, titulo: '', valores }))
      : Object.entries(valor.porEmpresa).map(([id, valores]) => ({
          id,
          titulo: nomes.get(id) ?? '(empresa removida)',
          valores: valores ?? {},
        }))
  return (
    <ol className="flex flex-col gap-2">
      {conjuntos.map(({ id, titulo, valores }) => (
        <li key={id} className="border-l-2 border-slate-200 pl-3">
          {titulo && <p className="text-sm font-medium">{titulo}</p>}
          <CamposRespondidos pergunta={pergunta} valores={valores} nomes={nomes} />
        </li>
      ))}
    </ol>
  )
}

/**
 * The item count applies to lists; for other forms that entry is falsy and is filtered out. A list
 * of 33 items starts with "33 itens", followed by who answered and when.
 */
const resumoDaResposta = ({ valor, por, em }: RespostaDaPergunta): string =>
  [valor?.forma === 'lista' && quantidadeComNome(valor.itens.length, 'item', 'itens'), por.nome, dataHoraBr(em)]
    .filter(Boolean)
    .join(' · ')

interface Props {
  area: AreaDaImplantacao
  respostas: readonly RespostaDaPergunta[]
  nomes: Nomes
  /** Os ids das perguntas que ainda faltam. */
  faltam: readonly string[]
}

export function RespostasDaArea({ area, respostas, nomes, faltam }: Props) {
  const daArea = perguntasDaArea(area)
  // Returning an empty array drops the question, so each remaining pair has an answer and the JSX
  // needs no null check.
  const respondidas = daArea.flatMap(pergunta => {
    const resposta = respostas.find(({ perguntaId }) => perguntaId === pergunta.id)
    return resposta ? { pergunta, resposta } : []
  })
  // A question can be both here and in the sections above, when it has an answer that is
  // incomplete. The order is that of the area's questions, not that of `faltam`.
  const porResponder = daArea.filter(({ id }) => faltam.includes(id)).map(({ titulo }) => titulo)
  return (
    <div className="flex flex-col gap-3">
      {!respondidas.length && <MensagemVazia message="Nenhuma resposta." />}
      {respondidas.map(({ pergunta, resposta }) => (
        <SecaoRecolhivel
          key={pergunta.id}
          titulo={pergunta.titulo}
          resumo={resumoDaResposta(resposta)}
          className="border-b border-slate-100 pb-3"
        >
          <ValorRespondido pergunta={pergunta} resposta={resposta} nomes={nomes} />
        </SecaoRecolhivel>
      ))}
      {porResponder.length > 0 && (
        <p className="text-sm text-slate-700">
          <b>Falta responder ou completar:</b> {porResponder.join('; ')}.
        </p>
      )}
    </div>
  )
}
