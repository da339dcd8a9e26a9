/*
 * Defines the columns that show an invoice in tables, both for the team and for the client's
 * portal. Builders return the column definitions, and small components draw the cells that need
 * more than text. Sorting reads an accessor's raw value while the cell draws its own version, so
 * the two can differ. The current day is passed in rather than read here, so due date, balance and
 * situation in a row are judged on the same day.
 */
import { useState } from 'react'
import { BotaoDoAnexo } from '@/data/arquivos/BotaoDoAnexo'
import { VisualizadorDeAnexo } from '@/data/arquivos/VisualizadorDeAnexo'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { brutoDaFatura } from '../../fatura/dinheiroDaFatura'
import { TONS_DA_SITUACAO } from '../../fatura/SeloDaFatura'
import { lerSituacaoDaFatura, ROTULOS_DA_SITUACAO, situacaoMostrada } from '../../fatura/situacaoDaFatura'
import { faturaVencida, lerVencimento } from '../../fatura/vencimento'
import { saldoEmAbertoDaFatura } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'

interface NoDia {
  f: Fatura
  hoje: Dia
}

/**
 * The colour and label come from the situation as displayed, while the number of days comes from
 * the fuller reading. An unrecognised status gets a question mark, and its stored text goes in the
 * tooltip so that someone can find and correct it.
 */
function SeloDaSituacao({ f, hoje }: NoDia) {
  const { diasAtraso, statusConhecido } = lerSituacaoDaFatura(f, hoje)
  const situacao = situacaoMostrada(f, hoje)
  return (
    <Selo
      tom={TONS_DA_SITUACAO[situacao]}
      title={statusConhecido ? undefined : `Situação gravada não reconhecida: "${f.status}" — tratada como em aberto.`}
    >
      {ROTULOS_DA_SITUACAO[situacao]}
      {situacao === 'vencida' && ` ${diasAtraso}d`}
      {!statusConhecido && ' ?'}
    </Selo>
  )
}

/**
 * Takes days still to go, negative once past due: -3 gives "3d em atraso", 0 gives "vence hoje", 5
 * gives "em 5d", and 8 gives nothing because only the coming seven days are worth a note.
 */
function prazoEmTexto(faltam: number): string {
  if (faltam < 0) return `${-faltam}d em atraso`
  if (faltam > 7) return ''
  return faltam ? `em ${faltam}d` : 'vence hoje'
}

function ColunaDoVencimento({ f, hoje }: NoDia) {
  // Without a usable day the cell shows whatever text was stored, or a dash, and says whether the
  // date is absent or illegible. Returning here also guarantees a day for the calculations below.
  const { dia, situacao, bruto } = lerVencimento(f)
  if (!dia)
    return (
      <div className="text-amber-800">
        {bruto || '—'}
        <div className="text-xs">{situacao === 'ausente' ? 'sem vencimento' : 'data ilegível'}</div>
      </div>
    )
  // The deadline note is written only for open invoices; a paid one keeps its date without "em
  // atraso". The argument order matters: from today to the due day gives positive numbers for the
  // future, as prazoEmTexto expects.
  return (
    <ComApoio apoio={[faturaEmAberto(f) && prazoEmTexto(diasEntre(hoje, dia)!)]}>
      <span className={faturaVencida(f, hoje) ? 'font-medium text-red-700' : undefined}>{diaBr(dia)}</span>
    </ComApoio>
  )
}

export function ColunaDoCliente({ f, nome, serie }: { f: Fatura; nome: string; serie?: string }) {
  // Missing parts drop out before joining, so no stray separators appear. The series is shown only
  // along with a number: number 12 and series 3 give "nº 12 (série 3)".
  const detalhes = [
    f.descricao,
    f.numero && `nº ${f.numero}${serie ? ` (série ${serie})` : ''}`,
    f.contratoId && 'contrato',
    f.medicaoId && 'medição',
    f.importacao?.origem.toUpperCase(),
  ].filter(Boolean)
  // When there are no details, the line falls back to the reference month, and then to "Avulsa".
  // The instalment, such as 2/5, is written only when totalParcelas is neither missing nor zero.
  return (
    <div title={[nome, f.descricao].filter(Boolean).join(' — ')} className="whitespace-normal xl:min-w-84">
      <ComApoio apoio={[detalhes.join(' · ') || (f.competencia ? `Ref. ${mesBr(f.competencia)}` : 'Avulsa')]}>
        <LinkDeRota
          className="font-medium text-slate-900 hover:underline"
          to={`/app/faturamento-faturas?fatura=${f.id}`}
        >
          {nome}
        </LinkDeRota>
        {!!f.totalParcelas && ` ${f.numeroParcela}/${f.totalParcelas}`}
      </ComApoio>
    </div>
  )
}

/** Abre em Chamados o pedido já escrito. */
function linkDoPedido(fatura: Fatura): string {
  // The empty default matters because URLSearchParams would write a missing value as the word
  // "undefined".
  const { numero, descricao, postoId = '' } = fatura
  // Number 12 gives "fatura nº 12"; without a number the due date identifies the invoice. The same
  // phrase goes into both the title and the detail of the request.
  const qual = numero ? `fatura nº ${numero}` : `fatura de ${diaBr(fatura.dataVencimento)}`
  const detalhe = `Preciso da nota e do boleto da ${qual}${descricao ? ` (${descricao})` : ''}.`
  // URLSearchParams encodes the accents, spaces and symbols, so a description containing "&" does
  // not break the link.
  return `/app/chamados?${new URLSearchParams({ pedir: `2ª via da ${qual}`, detalhe, noPosto: postoId })}`
}

export function ColunaSegundaVia({ f }: { f: Fatura }) {
  const [vendo, setVendo] = useState(false)
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Without a file there is nothing to open, so the cell says so. The link to ask for it appears
  // only when the role is known and may open Chamados, which keeps users from being sent to a page
  // closed to them.
  if (!f.anexoUrl)
    return (
      <span
        title="A nota e o boleto desta fatura ainda não foram anexados"
        className="sm:block sm:w-36 sm:whitespace-normal"
      >
        ainda não anexada
        {!!role && podeAbrir(role, 'chamados', permissoes, isSuperAdmin) && (
          <>
            {' — '}
            <LinkDeRota to={linkDoPedido(f)}>peça em Chamados</LinkDeRota>
          </>
        )}
      </span>
    )
  return (
    <>
      <BotaoDoAnexo url={f.anexoUrl} aoVer={() => setVendo(true)} />
      <VisualizadorDeAnexo url={vendo ? f.anexoUrl : null} titulo="2ª via" aoFechar={() => setVendo(false)} />
    </>
  )
}

/**
 * Sorting compares the accessor's number, and the cell formats that same number. Comparing the
 * formatted text instead would put 1.000,00 before 200,00.
 */
const emDinheiro = (key: string, header: string, accessor: (fatura: Fatura) => number): Coluna<Fatura> => ({
  key,
  header,
  accessor,
  align: 'right',
  sortable: true,
  render: fatura => formatarCentavos(accessor(fatura)),
})

/**
 * The accessor turns missing text into an empty string, which Lancamentos relies on to drop a
 * column nobody fills. The cell shows a dash instead, for rows that lack the text when others have
 * it.
 */
export const colunaDeApoio = (
  key: string,
  header: string,
  texto: (fatura: Fatura) => string | null | undefined,
): Coluna<Fatura> => ({
  key,
  header,
  sortable: true,
  ocultarNoCartao: true,
  accessor: fatura => texto(fatura) ?? '',
  render: fatura => <div className="text-xs whitespace-normal text-slate-600">{texto(fatura) || '—'}</div>,
})

/** As que a equipe e o cliente veem igual. */
export const colunasDoDinheiro = (hoje: Dia): Coluna<Fatura>[] => [
  emDinheiro('valor', 'Valor', brutoDaFatura),
  emDinheiro('saldo', 'Em aberto', f => saldoEmAbertoDaFatura(f, hoje)),
]

export const colunasDaFatura = (hoje: Dia): Coluna<Fatura>[] => [
  {
    key: 'vencimento',
    header: 'Vencimento',
    sortable: true,
    // Sorts by the stored date rather than by the text drawn in the cell, which may be an
    // illegible-date message.
    accessor: f => f.dataVencimento,
    render: f => <ColunaDoVencimento f={f} hoje={hoje} />,
  },
  ...colunasDoDinheiro(hoje),
  { key: 'situacao', header: 'Situação', render: f => <SeloDaSituacao f={f} hoje={hoje} /> },
]
