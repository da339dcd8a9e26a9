/*
 * Turns each client's monthly usage into a table row with its volumes, its cost so far and its
 * forecast, sorted by the highest forecast. Usage is priced in billionths of a dollar and then
 * converted to centavos of real at the configured rate. The footer row is built from the finished
 * rows, and opening a row shows which screens, collections and functions weigh most. Only the
 * current month is projected.
 */
import { useState } from 'react'
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { somaDe } from '@/data/empresa/somaDe'
import { USO_DA_PLATAFORMA, USO_SEM_AMBIENTE } from '@/data/medicao/lote'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { type AgregadoDeUso, juntarAgregados } from './agregado'
import type { AjustesDoUso } from './ajustesDoUso'
import { custoDoUso, estimarDownloadDeArquivos } from './custo'
import type { FluxoDoMes } from './lerFluxoDoMes'
import { centavosDeReais } from './textosDoUso'
import { type ArquivosDoCliente, custoProjetado, osMaiores } from './usoDoMes'

/**
 * Names for the ids under which usage is counted when it belongs to no client. They are consulted
 * only after the real client names.
 */
const SEM_CLIENTE: Readonly<Record<string, string>> = {
  [USO_DA_PLATAFORMA]: 'Equipe da plataforma',
  [USO_SEM_AMBIENTE]: 'Quem ainda não tem ambiente',
}
/**
 * For a client with no storage record: stored files cost nothing, and downloads count only if the
 * devices measured their bytes, since the average size is 0.
 */
const SEM_ARQUIVOS: ArquivosDoCliente = { bytes: 0, media: 0 }
const MAIORES = 6

interface LinhaDoCliente {
  id: string
  nome: string
  uso: AgregadoDeUso
  /**
   * Bytes read from the database plus bytes of downloaded files, the latter estimated where they
   * were not measured.
   */
  baixado: number
  /**
   * Stored bytes, not a number of files; uso.totais.arquivos is the count of downloads.
   */
  arquivos: number
  custo: number
  /** Até o fim do mês; num mês que passou, o que ele custou. */
  previsto: number
}

/**
 * A null agora means the month is not the current one, and the forecast is then simply the cost.
 */
function linhaDoCliente(
  { id, nome, uso }: Pick<LinhaDoCliente, 'id' | 'nome' | 'uso'>,
  arquivos: ArquivosDoCliente,
  cotacaoCentavos: number,
  agora: number | null,
): LinhaDoCliente {
  // The average size prices downloads that the devices could not measure; the stored bytes are
  // priced on their own as storage.
  const { nano } = custoDoUso(uso.totais, { mediaArquivoBytes: arquivos.media, armazenamentoBytes: arquivos.bytes })
  const custo = centavosDeReais(nano, cotacaoCentavos)
  return {
    id,
    nome,
    uso,
    baixado: uso.totais.bytes + estimarDownloadDeArquivos(uso.totais, arquivos.media),
    arquivos: arquivos.bytes,
    custo,
    previsto: agora === null ? custo : centavosDeReais(custoProjetado(uso, arquivos, agora), cotacaoCentavos),
  }
}

const numero = (n: number) => n.toLocaleString('pt-BR')

/**
 * The numeric columns share one shape, so they are listed as key, header, value and formatter and
 * expanded by the map. Writes include deletions: 30 writes and 5 deletions show as 35.
 */
const colunasCom = (limiteCentavos: number): Coluna<LinhaDoCliente>[] => [
  { key: 'nome', header: 'Cliente', sortable: true, accessor: ({ nome }) => nome, cede: { peso: 1, minimoPx: 140 } },
  ...(
    [
      ['leituras', 'Leituras', ({ uso }) => uso.totais.leituras, numero],
      ['gravacoes', 'Gravações', ({ uso }) => uso.totais.gravacoes + uso.totais.exclusoes, numero],
      ['baixado', 'Baixado', ({ baixado }) => baixado, tamanhoEmTexto],
      ['chamadas', 'Chamadas', ({ uso }) => uso.totais.chamadas, numero],
      ['arquivos', 'Arquivos', ({ arquivos }) => arquivos, tamanhoEmTexto],
      ['custo', 'Custo', ({ custo }) => custo, formatarCentavos],
    ] satisfies [string, string, (linha: LinhaDoCliente) => number, (n: number) => string][]
  ).map(
    ([key, header, accessor, escrever]): Coluna<LinhaDoCliente> => ({
      key,
      header,
      accessor,
      sortable: true,
      align: 'right',
      // The text is made from the accessor's own value, so the number shown and the number given
      // for sorting can't drift apart.
      render: linha => escrever(accessor(linha)),
    }),
  ),
  {
    key: 'previsto',
    header: 'No fim do mês',
    sortable: true,
    align: 'right',
    accessor: ({ previsto }) => previsto,
    // The footer row has an empty id and gets no badge, because the limit applies to one client
    // and not to their sum. The comparison is strict: with a limit of 10000 centavos, a forecast
    // of exactly 10000 is not flagged.
    render: ({ id, previsto }) => (
      <span className="inline-flex items-center gap-2">
        {id && previsto > limiteCentavos && <Selo tom="atencao">acima do limite</Selo>}
        <b className="font-semibold">{formatarCentavos(previsto)}</b>
      </span>
    ),
  },
]

/**
 * The texts come already formatted, so each list picks its own units. Names serve as React keys
 * and must not repeat within a list.
 */
const Maiores = ({ titulo, itens }: { titulo: string; itens: readonly { nome: string; texto: string }[] }) => (
  <div className="min-w-0">
    <p className="font-medium text-slate-900">{titulo}</p>
    {itens.length === 0 && <p className="text-slate-600">nada contado</p>}
    <ul>
      {itens.map(({ nome, texto }) => (
        <li key={nome} className="flex justify-between gap-3">
          <span className="min-w-0 truncate">{nome}</span>
          <span className="shrink-0 text-slate-600 tabular-nums">{texto}</span>
        </li>
      ))}
    </ul>
  </div>
)

/**
 * Function time is kept in milliseconds and rounded to whole seconds here: 1,499 ms shows as 1 s
 * and 499 ms as 0 s.
 */
const OndeUsou = ({ uso }: { uso: AgregadoDeUso }) => (
  <div className="grid gap-4 px-3 py-2 text-xs sm:grid-cols-3">
    <Maiores
      titulo="Telas que mais leem"
      itens={osMaiores(uso.telas, 'leituras', MAIORES).map(({ nome, leituras }) => ({
        nome,
        texto: numero(leituras),
      }))}
    />
    <Maiores
      titulo="Coleções mais lidas"
      itens={osMaiores(uso.colecoes, 'leituras', MAIORES).map(({ nome, leituras, bytes }) => ({
        nome,
        texto: `${numero(leituras)} · ${tamanhoEmTexto(bytes)}`,
      }))}
    />
    <Maiores
      titulo="Funções mais chamadas"
      itens={osMaiores(uso.funcoes, 'chamadas', MAIORES).map(({ nome, chamadas, ms }) => ({
        nome,
        texto: `${numero(chamadas)} · ${numero(Math.round(ms / 1_000))} s`,
      }))}
    />
  </div>
)

interface Props {
  mes: Mes
  dados: FluxoDoMes
  orgs: Readonly<Record<string, string>>
  config: AjustesDoUso
}

/** Quanto cada cliente leu, gravou e baixou no mês, e o que isso custa. */
export function UsoDosClientes({ mes, dados: { porOrg, espaco }, orgs, config }: Props) {
  // Id of the one open row, with the empty text for none. The footer row's id is also empty, hence
  // the extra test in detalheDaLinha that keeps its details from showing.
  const [aberto, setAberto] = useState('')
  const agora = useAgora(5 * 60_000)
  // The first seven characters of an ISO day are its month: "2026-11-15" gives "2026-11".
  const emCurso = mes === hoje().slice(0, 7) ? agora : null
  // The name falls back from the client list to the fixed labels and at last to the raw id, so
  // usage without a known name still gets a row. Equal forecasts are ordered by name.
  const linhas = Object.entries(porOrg)
    .map(([id, uso]) =>
      linhaDoCliente(
        { id, nome: orgs[id] ?? SEM_CLIENTE[id] ?? id, uso },
        espaco[id] ?? SEM_ARQUIVOS,
        config.cotacaoCentavos,
        emCurso,
      ),
    )
    .sort((a, b) => b.previsto - a.previsto || compararTexto(a.nome, b.nome))
  const somar = (valor: (linha: LinhaDoCliente) => number) => somaDe(linhas, valor)
  // Costs are added up from the rows instead of being priced again from the joined usage, because
  // each client has its own average file size. This also makes the footer match the rows above it.
  // juntarAgregados adds into a fresh object, so the clients' own aggregates stay unchanged.
  const total: LinhaDoCliente = {
    id: '',
    nome: 'Todos',
    uso: juntarAgregados(...Object.values(porOrg)),
    baixado: somar(({ baixado }) => baixado),
    arquivos: somar(({ arquivos }) => arquivos),
    custo: somar(({ custo }) => custo),
    previsto: somar(({ previsto }) => previsto),
  }
  return (
    <Cartao>
      <CartaoTitulo>Por cliente</CartaoTitulo>
      <DataTable
        columns={colunasCom(config.limitePadraoCentavos)}
        data={linhas}
        getRowId={({ id }) => id}
        total={linhas.length > 1 ? total : undefined}
        emptyMessage="Nenhum uso contado neste mês."
        aoAbrir={({ id }) => setAberto(antes => (antes === id ? '' : id))}
        detalheDaLinha={({ id, uso }) => id !== '' && id === aberto && <OndeUsou uso={uso} />}
        noEndereco
      />
    </Cartao>
  )
}
