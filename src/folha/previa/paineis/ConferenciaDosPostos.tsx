/*
 * Shows the posts of the month as cards, so that someone can confirm the cost of each one and see
 * what changed afterwards. The states are computed from the context and the people of the preview,
 * and a card turns its state into a border, messages and buttons. Confirming stores a record of
 * the post under an id made from the month and the post, and undoing deletes that same record. The
 * cards also act as a filter for the list of people, but the filter itself belongs to the caller.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { useMemo } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { deleteItem, setItem } from '@/data/gravacao/itens'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaFolha } from '../../direitos'
import { estadosDoMes, postosDoMes } from '../checkupDoMes'
import { chaveDoPosto, type EstadoDoPosto, idDaLiberacao, liberacaoDoPosto } from '../conferenciaDosPostos'
import type { NomesDaPrevia } from '../lista/recorte'
import type { Previa } from '../tipos'

/**
 * Keyed by the state type, so adding a state without choosing its border fails to compile.
 */
const BORDA: Record<EstadoDoPosto['estado'], string> = {
  liberado: 'border-emerald-400',
  'mudou-depois': 'border-amber-400',
  'nao-liberado': 'border-slate-200',
}

/**
 * Gathers what a card needs to confirm or undo: the permission, the busy flag and the two actions.
 * Without a signed-in actor the permission is false and the card draws no buttons.
 */
function useConferencia({ competencia, pessoas }: Previa, posto: EstadoDoPosto) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  // The same id serves for writing and deleting, so confirming again targets the existing record
  // instead of creating a second one.
  const id = idDaLiberacao(competencia, posto)
  async function conferirPosto() {
    // The post is built again from the people in the preview, and that is what gets stored; the
    // card's state serves only to find it by key and to name it in the message.
    const agora = postosDoMes(pessoas).find(outro => chaveDoPosto(outro) === chaveDoPosto(posto))
    // If the post no longer has a match among the people, nothing is written and no success
    // message is returned.
    if (!agora) return null
    // `||` makes an empty name fall back to 'DP' as well as a missing one. `competencia` comes
    // after the spread, so the month of the preview wins over a field of the same name.
    await setItem('folha_liberacoes', id, { ...liberacaoDoPosto(agora, ator?.nome || 'DP', agoraEmISO()), competencia })
    return `${posto.postoNome} conferido. Se o valor mudar depois, o painel avisa.`
  }
  return {
    gravando,
    pode: !!ator && cuidaDaFolha(ator),
    conferir: () => gravar(conferirPosto, 'gravar a conferência deste posto'),
    // The empty text replaces whatever the deletion resolves to, so undoing carries no message of
    // its own.
    desfazer: () =>
      gravar(() => deleteItem('folha_liberacoes', id).then(() => ''), 'desfazer a conferência deste posto'),
  }
}

interface PropsDoCartao {
  previa: Previa
  posto: EstadoDoPosto
  apoio: string
  filtrado: boolean
  /**
   * Receives the post id, or '' when the card clicked is already the filtered one, which clears
   * the filter.
   */
  aoFiltrar: (postoId: string) => void
}

function CartaoDoPosto({ previa, posto, apoio, filtrado, aoFiltrar }: PropsDoCartao) {
  // `liberacao` can be present without the state being 'liberado': after a change the old
  // confirmation still exists, so the card offers both confirming again and undoing. Once
  // confirmed and unchanged, only undoing remains.
  const { postoId, postoNome, estado, liberacao, mudancas } = posto
  const { pode, gravando, conferir, desfazer } = useConferencia(previa, posto)
  // Just the wording changes; both labels trigger the same write.
  const acao = estado === 'mudou-depois' ? 'Conferir de novo' : 'Conferi este posto'
  return (
    <article
      aria-label={postoNome}
      className={juntarClasses(
        'flex h-full min-w-0 flex-col gap-2 rounded-lg border bg-white p-3 text-sm shadow-xs',
        BORDA[estado],
        filtrado && 'ring-2 ring-marca-500',
      )}
    >
      <button
        type="button"
        className="text-left hover:underline"
        title={filtrado ? 'Voltar a ver o mês inteiro' : 'Ver só este posto na lista de pessoas'}
        onClick={() => aoFiltrar(filtrado ? '' : postoId)}
      >
        <span className="block font-semibold">{postoNome}</span>
        <span className="block text-xs text-slate-600">{apoio}</span>
      </button>
      <p className="tabular-nums">
        <span className="block text-lg font-semibold">{formatarCentavos(posto.custoCentavos)}</span>
        <span className="text-xs text-slate-600">{pluralizar(posto.pessoas, 'pessoa', 'pessoas')} · custo do mês</span>
      </p>
      {estado === 'mudou-depois' && (
        <div className="text-amber-900">
          <p className="flex items-center gap-1.5 font-medium">
            <TriangleAlert aria-hidden size={15} /> Mudou depois de conferido
          </p>
          <ul className="mt-1 list-disc pl-5 text-xs">
            {mudancas.map(texto => (
              <li key={texto}>{texto}</li>
            ))}
          </ul>
        </div>
      )}
      {estado === 'liberado' && liberacao && (
        <p className="flex gap-1.5 text-emerald-800">
          <Check aria-hidden size={15} className="mt-0.5 shrink-0" />
          <span>
            Conferido por <b>{liberacao.liberadoPor}</b>
            {diaBr(liberacao.liberadoEm) && ` em ${diaBr(liberacao.liberadoEm)}`}
          </span>
        </p>
      )}
      {pode && (
        <div className="mt-auto flex flex-wrap gap-2">
          {estado !== 'liberado' && (
            <Botao variante={liberacao ? 'primario' : 'secundario'} disabled={gravando} onClick={conferir}>
              {gravando ? 'Gravando…' : acao}
            </Botao>
          )}
          {liberacao && (
            <Botao variante="fantasma" disabled={gravando} onClick={desfazer}>
              desfazer
            </Botao>
          )}
        </div>
      )}
    </article>
  )
}

interface Props extends Pick<PropsDoCartao, 'previa' | 'aoFiltrar'> {
  nomes: NomesDaPrevia
  /**
   * Compared by post id alone, while the cards are keyed by `chaveDoPosto`; cards that share a
   * post id would therefore be highlighted together.
   */
  postoFiltrado: string
}

export function ConferenciaDosPostos({ previa, nomes, postoFiltrado, aoFiltrar }: Props) {
  const { contexto, pessoas, checkup } = previa
  // The totals at the top come ready from the checkup, whereas the cards are computed below from
  // the context and the people. A change to how confirmed posts are counted has to consider both.
  const { conferencia } = checkup
  const estados = useMemo(() => estadosDoMes(contexto, pessoas), [contexto, pessoas])
  // The company name helps only when posts belong to different companies: with a single one it
  // would repeat on the cards, so it is left out.
  const variasEmpresas = new Set(estados.map(({ empresaId }) => empresaId)).size > 1
  // A post absent from the context, or without a client, looks up the id ''. Missing names and the
  // false of a single company are removed before joining, so the line can hold client and company,
  // one of them, or nothing.
  const apoioDe = ({ postoId, empresaId }: EstadoDoPosto) =>
    [nomes.cliente(contexto.postos.get(postoId)?.clienteId ?? ''), variasEmpresas && nomes.empresa(empresaId)]
      .filter(Boolean)
      .join(' · ')
  return (
    <section aria-label="Conferência dos postos" className="space-y-3">
      <p className="text-sm text-slate-600 tabular-nums">
        <b className="text-slate-900">
          {conferencia.liberados} de {pluralizar(conferencia.total, 'posto conferido', 'postos conferidos')}
        </b>
        {conferencia.texto && ` · ${conferencia.texto}`}
      </p>
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4">
        {estados.map(posto => (
          <CartaoDoPosto
            key={chaveDoPosto(posto)}
            previa={previa}
            posto={posto}
            apoio={apoioDe(posto)}
            filtrado={posto.postoId === postoFiltrado}
            aoFiltrar={aoFiltrar}
          />
        ))}
      </div>
    </section>
  )
}
