/*
 * Draws one INSS credit as a row: client and month, a link to the invoice, the explanation, dates,
 * amount and the action open to the user. The credit's estado decides most of it, from the link
 * target to the text style and the button. Writing and selection belong to the compensacao object
 * received from the panel, which the rows share, so the row itself keeps no state. The titles
 * component is a separate header whose widths must match the row's.
 */
import { LoaderCircle, Undo2 } from 'lucide-react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { faturaPaga } from '@/data/empresa/faturas'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { corDoTexto, Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { creditoVencendo, type EstadoDoCredito } from './creditosDeRetencao'
import { retencoesComAMarca } from './marcaDeCompensado'
import type { Compensacao } from './useCompensacao'
import type { CreditoComFatura } from './useCreditos'

interface Props {
  credito: CreditoComFatura
  compensacao: Compensacao
}

/**
 * The satisfies clause makes the type check fail if a state of EstadoDoCredito has no badge here.
 */
const SELOS = {
  previsto: <Selo>previsto</Selo>,
  disponivel: <Selo tom="info">disponível</Selo>,
  vencido: <Selo tom="grave">vencido</Selo>,
  compensado: <Selo tom="ok">compensado</Selo>,
} satisfies Record<EstadoDoCredito, unknown>

const GIRANDO = <LoaderCircle aria-hidden size={16} className="animate-spin" />

/**
 * A 'previsto' credit opens its invoice by id, encoded so that special characters can't break the
 * query. The other states lead to the 'pagas' list, where the user has to search, so the title
 * repeats the number.
 */
const LinkDaFatura = ({ credito: { estado, faturaId, numero } }: Pick<Props, 'credito'>) => (
  <LinkDeRota
    to={estado === 'previsto' ? `/app/faturas?id=${encodeURIComponent(faturaId)}` : '/app/faturas?f=pagas'}
    title={
      numero ? `Fatura ${numero} — abre o Contas a Receber; procure o nº ${numero}` : 'Fatura — abre o Contas a Receber'
    }
  >
    {numero ? `nº\u00a0${numero}` : 'fatura'}
  </LinkDeRota>
)

function CompensacaoDesfeita({ credito }: Pick<Props, 'credito'>) {
  const marca = retencoesComAMarca(credito.fatura)
  // Once the credit is compensated again, the note about the earlier undoing is hidden, though the
  // mark may still hold it.
  if (!marca?.compensacaoDesfeitaEm || credito.estado === 'compensado') return null
  const { compensacaoDesfeitaEm: em, compensacaoDesfeitaPor: por, compensacaoDesfeitaMotivo: motivo } = marca
  return (
    <p className="line-clamp-2 text-xs text-slate-600 italic" title={motivo}>
      Compensação desfeita em {diaBr(em)}
      {por && ` por ${por}`}
      {motivo && ` — "${motivo}"`}
    </p>
  )
}

function Acao({ credito, compensacao }: Props) {
  const { podeMarcar, gravando, emLote, compensarUm, desfazer } = compensacao
  // gravando holds the ids of invoices being saved: this row shows the spinner for its own id
  // only, while a batch in progress disables the buttons of all rows.
  const ocupada = gravando.includes(credito.faturaId)
  // The button replaces the badge here. Without permission to mark, the same credit falls through
  // and shows its 'disponível' badge.
  if (podeMarcar && credito.estado === 'disponivel')
    return (
      <Botao
        variante="escritorio"
        icone={ocupada && GIRANDO}
        disabled={ocupada || emLote}
        onClick={() => compensarUm(credito)}
      >
        Compensei
      </Botao>
    )
  return (
    <>
      {SELOS[credito.estado]}
      {podeMarcar && credito.estado === 'compensado' && (
        <BotaoIcone
          title="Desfazer: volta este crédito para 'a compensar' (pede o motivo)"
          disabled={ocupada || emLote}
          onClick={() => desfazer(credito)}
        >
          {ocupada ? GIRANDO : <Undo2 aria-hidden size={16} />}
        </BotaoIcone>
      )}
    </>
  )
}

/** Nos outros, as colunas já dizem o mesmo: no computador a frase fica na dica da linha. */
function estiloDaExplicacao(credito: CreditoComFatura): string {
  // The order matters: expired wins over about to expire, and both stay visible at any width. A
  // compensated credit also keeps its sentence, since no column tells when that was done; the rest
  // hide it on wide screens.
  if (credito.estado === 'vencido') return `font-bold ${corDoTexto.grave}`
  if (creditoVencendo(credito)) return `font-bold ${corDoTexto.atencao}`
  return credito.estado === 'compensado' ? 'text-slate-600' : 'text-slate-600 xl:hidden'
}

/**
 * Shared by header and row so that the columns line up. Changing a width in only one of them would
 * shift the titles.
 */
const COLUNA = 'w-26 shrink-0 max-xl:hidden'

/**
 * Hidden from assistive technology, as each row is an article with its own label. The last, empty
 * span reserves the width of the action area.
 */
export const TitulosDosCreditos = () => (
  <div
    aria-hidden
    className="flex gap-x-3 border-b border-slate-200 bg-slate-50 px-3 py-2 text-xs font-semibold text-slate-700 max-xl:hidden"
  >
    <span className="flex-1 pl-7">Cliente e mês</span>
    <span className={COLUNA}>Nota emitida em</span>
    <span className={COLUNA}>Recolhimento até</span>
    <span className={COLUNA}>Fatura</span>
    <span className="w-24 text-right">Valor</span>
    <span className="w-36" />
  </div>
)

/**
 * The collection column falls back from recolheAte to retidoEm, and to a dash when neither gives a
 * date. The checkbox appears only for an available credit and a user who may mark, but its slot is
 * always there to keep the rows aligned.
 */
export function LinhaDoCredito({ credito, compensacao }: Props) {
  // Dropping empty parts avoids a dangling separator when the month is missing. The result, such
  // as 'Aurora Têxtil · 10/2026', labels both the article and its checkbox.
  const nome = [credito.clienteNome, mesBr(credito.competencia)].filter(Boolean).join(' · ')
  const { checked, aoMudar } = compensacao.marcados.marca(credito.faturaId)
  return (
    <article
      aria-label={nome}
      title={credito.explicacao}
      className="flex flex-wrap items-center gap-x-3 gap-y-1 border-b border-slate-100 px-3 py-1.5 text-sm tabular-nums"
    >
      <div className="flex w-4 shrink-0">
        {compensacao.podeMarcar && credito.estado === 'disponivel' && (
          <CaixaDaLinha rotulo={`Marcar ${nome}`} checked={checked} aoMudar={aoMudar} />
        )}
      </div>
      <div className="min-w-0 flex-1 basis-56">
        <p>
          <span className="mr-2 font-medium text-slate-900">{nome}</span>
          <LinkDaFatura credito={credito} />
        </p>
        <p className={juntarClasses('text-xs', estiloDaExplicacao(credito))}>{credito.explicacao}</p>
        <CompensacaoDesfeita credito={credito} />
      </div>
      <span className={COLUNA}>{diaBr(credito.fatura.dataEmissao) || '—'}</span>
      <span className={COLUNA}>{diaBr(credito.recolheAte ?? credito.retidoEm) || '—'}</span>
      <span className={COLUNA}>{faturaPaga(credito.fatura) ? 'Paga' : 'Ainda não paga'}</span>
      <div className="ml-auto flex items-center gap-x-3">
        <span className="w-24 text-right font-semibold whitespace-nowrap tabular-nums">
          {formatarCentavos(credito.valorCentavos)}
        </span>
        <div className="flex w-36 items-center justify-end gap-1">
          <Acao credito={credito} compensacao={compensacao} />
        </div>
      </div>
    </article>
  )
}
