/*
 * Draws one report of a sector: how it was written, the summary, the numbered lines, and at the
 * end the discarded parts and the sources that could not be read. Each line shows its figures, a
 * few items, who was charged and a link when the destination yields a path. Nothing here writes or
 * keeps state; it all comes from the report and the session.
 */
import { ArrowRight, ListOrdered, Sparkles } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { dataCurta } from '../cobranca'
import { descreverSemIa } from '../semIaPorque'
import { tituloDoSetor } from '../setores'
import type { LinhaDoRelatorioDoGestor, RelatorioDoGestor } from '../tipos'
import { SeloDeGravidade } from './SeloDeGravidade'
import { useCaminhoDoDestino } from './useCaminhoDoDestino'

/**
 * Items from the sixth on are not drawn; the count in the heading comes from quantos and is not
 * affected.
 */
const ITENS_A_VISTA = 5

/**
 * The order matters: semDestinatario wins even if there are names in responsaveis. An empty list
 * without that mark means there is no open charge.
 */
function quemFoiCobrado({ semDestinatario, responsaveis }: LinhaDoRelatorioDoGestor): string {
  if (semDestinatario) return 'Ninguém pôde receber a cobrança'
  return responsaveis.length ? `Cobrado: ${responsaveis.join(', ')}` : 'Sem cobrança aberta'
}

/**
 * posicao starts at 1 and follows the order of the report, which is not sorted again here.
 */
function Linha({ linha, posicao }: { linha: LinhaDoRelatorioDoGestor; posicao: number }) {
  const caminho = useCaminhoDoDestino()(linha.destino)
  const { gravidade, rotulo, quantos, diasEmAberto, valorCentavos, porQue, itens = [], dispensadas } = linha
  // The parts that do not apply are false and are filtered out before the join. With 3 items, 0
  // days and an amount of 0, the count and the formatted zero remain, because the formatted amount
  // is a text.
  const numeros = [
    pluralizar(quantos, 'item', 'itens'),
    diasEmAberto > 0 && `há ${pluralizar(diasEmAberto, 'dia', 'dias')}`,
    typeof valorCentavos === 'number' && formatarCentavos(valorCentavos),
  ]
  return (
    <li className="py-3">
      <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1 text-sm">
        <span className="text-slate-500 tabular-nums">{posicao}.</span>
        <SeloDeGravidade gravidade={gravidade} />
        <b className="font-semibold text-slate-900">{rotulo}</b>
        <span className="text-slate-600 tabular-nums">{numeros.filter(Boolean).join(' · ')}</span>
      </div>
      {porQue && <p className="mt-1 text-sm text-slate-700">{porQue}</p>}
      {itens.length > 0 && (
        <ul className="mt-1 list-disc pl-8 text-sm text-slate-600">
          {itens.slice(0, ITENS_A_VISTA).map((texto, lugar) => (
            <li key={lugar}>{texto}</li>
          ))}
        </ul>
      )}
      <p className="mt-1 flex flex-wrap items-center gap-x-2 text-xs text-slate-600">
        <span>{quemFoiCobrado(linha)}</span>
        {dispensadas > 0 && <span>· {pluralizar(dispensadas, 'dispensada', 'dispensadas')} por quem recebeu</span>}
        {caminho && (
          <LinkDeRota
            to={caminho}
            className="alvo inline-flex items-center gap-1 text-sm font-medium text-marca-700 hover:underline"
          >
            Abrir <ArrowRight aria-hidden size={14} />
          </LinkDeRota>
        )}
      </p>
    </li>
  )
}

export function CartaoDoRelatorio({ relatorio }: { relatorio: RelatorioDoGestor }) {
  const { isSuperAdmin } = useAuth()
  // The lists may be absent from a report; as empty arrays they simply draw nothing.
  const { setor, dia, comIa, semIaPorque, resumo, linhas = [], descartes = [], falhas = [] } = relatorio
  // The reason is described according to whether the reader is a super admin. It appears only when
  // comIa is false, after "Em lista" and a dash; an empty reason leaves "Em lista" alone.
  const motivo = descreverSemIa(semIaPorque, isSuperAdmin)
  const Icone = comIa ? Sparkles : ListOrdered
  return (
    <article className="cartao">
      <h3 className="font-semibold text-slate-900">
        {tituloDoSetor(setor)} · {dataCurta(dia) || dia}
      </h3>
      <p className="mt-0.5 flex items-center gap-1.5 text-xs text-slate-600">
        <Icone aria-hidden size={14} className="shrink-0" />
        <span>{comIa ? 'Escrito pela IA a partir dos números do sistema' : `Em lista${motivo && ` — ${motivo}`}`}</span>
      </p>
      <p className="mt-3 text-sm text-slate-800">{resumo}</p>
      {linhas.length > 0 && (
        <ol className="mt-2 divide-y divide-slate-100">
          {linhas.map((linha, lugar) => (
            <Linha key={linha.id} linha={linha} posicao={lugar + 1} />
          ))}
        </ol>
      )}
      {descartes.map(texto => (
        <p key={texto} className="mt-2 text-sm text-amber-800">
          {texto}
        </p>
      ))}
      {falhas.map(({ fonte, motivo: porQue }) => (
        <p key={fonte} className="mt-2 text-sm text-amber-800">
          Não deu para ler "{fonte}" nesta rodada ({porQue}) — as cobranças dela ficaram como estavam.
        </p>
      ))}
    </article>
  )
}
