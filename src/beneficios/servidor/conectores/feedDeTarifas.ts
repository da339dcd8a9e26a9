/*
 * Downloads a city's GTFS package and extracts what the fare screens need: the fare table, the
 * number of routes per fare and the validity dates. `baixarFeed` runs the steps in order: find the
 * configured address, download under a time and size limit, unpack the few tables wanted, then
 * read them. Each step fails with an `ErroDaNuvem` that carries the city's page, so the person can
 * be pointed there. `feedDeEnsaio` builds the same shape from fixed data, with no network.
 */
import { type CodigoDeErro, ErroDaNuvem } from '@nuvem/comum/erros'
import { type Ajustes, naoConfigurado } from '@nuvem/servidor/ajustes'
import { strFromU8, unzipSync } from 'fflate'
import { type Dia, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { type FeedDeTarifas, FONTES_DAS_TARIFAS, type FonteDasTarifas } from '../../transporte/feed/fontes'
import { lerTabelaGtfs } from '../../transporte/feed/gtfs'

/**
 * Covers the whole transfer, body included, because the same signal governs the `fetch` and the
 * stream read from it.
 */
const PRAZO_MS = 50_000
const MB = 1024 * 1024
const MAXIMO_DO_PACOTE = 150 * MB
/** Só estas se descompactam, e cada uma até o seu tamanho: os horários, ao lado, passam de 200 MB. */
const MAXIMO_DAS_TABELAS: ReadonlyMap<string, number> = new Map([
  ['fare_attributes.txt', MB / 4],
  ['fare_rules.txt', 8 * MB],
  ['feed_info.txt', MB / 4],
])

type Recusar = (codigo: CodigoDeErro, frase: string) => ErroDaNuvem

const GRANDE_DEMAIS = 'O arquivo da prefeitura veio grande demais para ser lido.'

async function baixar(endereco: string, recusar: Recusar): Promise<{ bytes: Uint8Array; publicadoEm: Dia | null }> {
  const signal = AbortSignal.timeout(PRAZO_MS)
  try {
    const resposta = await fetch(endereco, { signal })
    if (!resposta.ok || !resposta.body) {
      // The body of a refused answer is never read; cancelling it frees the connection.
      await resposta.body?.cancel()
      throw recusar('unavailable', `O site da prefeitura não entregou o arquivo das tarifas (erro ${resposta.status}).`)
    }
    const pedacos: Uint8Array[] = []
    let tamanho = 0
    for await (const pedaco of resposta.body as unknown as AsyncIterable<Uint8Array>) {
      // Counts what has really arrived instead of relying on a declared length, and stops before
      // keeping the chunk that crosses 150 MB.
      tamanho += pedaco.length
      if (tamanho > MAXIMO_DO_PACOTE) throw recusar('resource-exhausted', GRANDE_DEMAIS)
      pedacos.push(pedaco)
    }
    // The header becomes a UTC day: 10 Jun 2026 23:30 GMT gives 2026-06-10. An unparseable date
    // makes `toJSON` return null instead of throwing, and the result is null.
    const publicadoEm = new Date(resposta.headers.get('last-modified') ?? '').toJSON()?.slice(0, 10) ?? null
    return { bytes: Buffer.concat(pedacos), publicadoEm }
  } catch (erro) {
    // The refusals thrown above land in this same `catch`; without this line the size limit would
    // be reported as a site that didn't answer.
    if (erro instanceof ErroDaNuvem) throw erro
    throw signal.aborted
      ? recusar('deadline-exceeded', 'O site da prefeitura demorou demais para entregar o arquivo das tarifas.')
      : recusar('unavailable', 'O site da prefeitura não respondeu.')
  }
}

/**
 * `gtfs/fare_rules.txt` becomes `fare_rules.txt`; with no slash, `lastIndexOf` gives -1 and the
 * slice starts at 0, keeping the whole name.
 */
const semPasta = (caminho: string): string => caminho.slice(caminho.lastIndexOf('/') + 1)

function descompactar(bytes: Uint8Array, recusar: Recusar): ReadonlyMap<string, string> {
  const vistas = new Set<string>()
  try {
    const tabelas = unzipSync(bytes, {
      filter({ name, size, originalSize }) {
        const nome = semPasta(name)
        const maximo = MAXIMO_DAS_TABELAS.get(nome)
        // The filter runs before an entry is unpacked, so unwanted tables cost nothing. Of two
        // entries with the same name in different folders the first wins; the Map below would
        // otherwise keep the last.
        if (!maximo || vistas.has(nome)) return false
        // Checks both the packed and the unpacked size the archive declares; for
        // `fare_attributes.txt` the ceiling is 262,144 bytes.
        if (Math.max(size, originalSize) > maximo) throw recusar('resource-exhausted', GRANDE_DEMAIS)
        vistas.add(nome)
        return true
      },
    })
    return new Map(Object.entries(tabelas).map(([caminho, conteudo]) => [semPasta(caminho), strFromU8(conteudo)]))
  } catch (erro) {
    if (erro instanceof ErroDaNuvem) throw erro
    throw recusar('failed-precondition', 'O que a prefeitura publicou não é um pacote GTFS que se possa abrir.')
  }
}

/**
 * Counts distinct routes, as the same pair can appear on several rows: BUC with routes 10, 10 and
 * 20 gives 2. Rows lacking either id are skipped.
 */
function linhasPorTarifa(fareRules: string): Record<string, number> {
  const linhas = new Map<string, Set<string>>()
  for (const { fare_id, route_id } of lerTabelaGtfs(fareRules, ['fare_id', 'route_id']))
    if (fare_id && route_id) linhas.set(fare_id, (linhas.get(fare_id) ?? new Set<string>()).add(route_id))
  return Object.fromEntries([...linhas].map(([tarifa, dela]) => [tarifa, dela.size]))
}

function diaDoGtfs(texto = ''): Dia | null {
  // 20260601 becomes 2026-06-01. Text that doesn't match passes through unchanged, and `ehDiaIso`
  // then decides.
  const dia = texto.replace(/^(\d{4})(\d{2})(\d{2})$/, '$1-$2-$3')
  return ehDiaIso(dia) ? dia : null
}

export async function baixarFeed(
  { variaveis }: Pick<Ajustes, 'variaveis'>,
  fonte: FonteDasTarifas,
): Promise<FeedDeTarifas> {
  const { ajuste, pagina } = FONTES_DAS_TARIFAS[fonte]
  const recusar: Recusar = (codigo, frase) => new ErroDaNuvem(codigo, frase, { pagina })
  const endereco = variaveis[ajuste]
  if (!endereco) {
    // Rebuilds the configuration error to add `pagina` while keeping its code, message and
    // details.
    const { code, message, details } = naoConfigurado('O arquivo de tarifas da prefeitura', ajuste)
    throw new ErroDaNuvem(code, message, { ...(details as object), pagina })
  }
  const { bytes, publicadoEm } = await baixar(endereco, recusar)
  const tabelas = descompactar(bytes, recusar)
  const [info] = lerTabelaGtfs(tabelas.get('feed_info.txt') ?? '', ['feed_start_date', 'feed_end_date'])
  const validoDe = diaDoGtfs(info?.feed_start_date)
  // The publication day falls back to the start of validity when the server gave no usable date;
  // both can be null.
  return {
    fareAttributes: tabelas.get('fare_attributes.txt') ?? '',
    usos: linhasPorTarifa(tabelas.get('fare_rules.txt') ?? ''),
    dataFeed: publicadoEm ?? validoDe,
    validoDe,
    validoAte: diaDoGtfs(info?.feed_end_date),
    pagina,
  }
}

/**
 * Dates move with `hoje`, so the demonstration feed is always six days old and still valid. The
 * keys of `usos` match the `fare_id` values in the table.
 */
export const feedDeEnsaio = (fonte: FonteDasTarifas, hoje: Dia): FeedDeTarifas => ({
  fareAttributes: 'fare_id,price\nBUC,5.00\nEXEC_1,15.00\nBRT,5.00\nBRT_EXEC,15.00\nVLT,6.50\n',
  usos: { BUC: 412, EXEC_1: 18, BRT: 31, BRT_EXEC: 2, VLT: 4 },
  dataFeed: somarDias(hoje, -6),
  validoDe: somarDias(hoje, -6),
  validoAte: somarDias(hoje, 180),
  pagina: FONTES_DAS_TARIFAS[fonte].pagina,
  ensaio: true,
})
