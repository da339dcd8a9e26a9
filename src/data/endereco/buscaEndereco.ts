/*
 * Turns typed text into candidate places and says whether the first can be used without asking.
 * The text is parsed and, when it has a postal code, completed from it; the server geocoder is
 * asked next, and the street map only if that gives nothing. Requests run one after another
 * because each depends on what the previous one found. Errors thrown along the way end in a single
 * `catch` and become a message in `erro`.
 */
import {
  buscarCep,
  type EnderecoDigitado,
  enderecoParaBusca,
  FORMATO_DA_BUSCA,
  type ItemDoMapaDeRuas,
  juntarComCep,
  lerEnderecoDigitado,
  parametrosDaBusca,
  type ResultadoDeEndereco,
  resultadosDaBusca,
} from './endereco'
import { geocodificarEndereco } from './geocodeGoogle'
import { PRAZO_DOS_SERVICOS_MS, SERVICO_DE_RUAS } from './servicos'

export type RespostaDaBusca = {
  fonte: 'google' | 'osm'
  resultados: ResultadoDeEndereco[]
  numeroPedido?: string
  bairroUsado?: string
  /** O primeiro resultado pode ser usado sem perguntar. */
  automatico: boolean
  erro?: string
}

async function perguntarAoMapaDeRuas(
  parametros: Record<string, string>,
  numero: string | undefined,
): Promise<ResultadoDeEndereco[]> {
  const resposta = await fetch(`${SERVICO_DE_RUAS}/search?${new URLSearchParams(parametros)}`, {
    headers: { Accept: 'application/json' },
    signal: AbortSignal.timeout(PRAZO_DOS_SERVICOS_MS),
  })
  // A body that is not JSON throws here, as the timeout does above, and is caught in
  // `buscaEndereco`.
  const itens: ItemDoMapaDeRuas[] = await resposta.json()
  return resultadosDaBusca(itens, numero)
}

async function buscarNoMapaDeRuas(texto: string, endereco: EnderecoDigitado): Promise<ResultadoDeEndereco[]> {
  const porTexto = (q: string) => perguntarAoMapaDeRuas({ ...FORMATO_DA_BUSCA, q }, endereco.numero)
  const parametros = parametrosDaBusca(endereco)
  // Without a street there are no structured parameters, and the search moves straight to free
  // text.
  let resultados = parametros ? await perguntarAoMapaDeRuas(parametros, endereco.numero) : []
  // Results without any house number are worth a second query when a neighbourhood or city is
  // known. That query leaves the number out, and its results replace the earlier ones only if
  // there are some, so a weak answer is not lost to an empty one.
  if (!resultados.some(r => r.temNumero) && (endereco.bairro || endereco.cidade)) {
    const porBairro = await porTexto(enderecoParaBusca(endereco))
    if (porBairro.length) resultados = porBairro
  }
  // The text exactly as typed is the last resort, used only while nothing has been found.
  return resultados.length ? resultados : porTexto(texto)
}

const semResultado = (erro: string): RespostaDaBusca => ({ fonte: 'osm', resultados: [], automatico: false, erro })

/** Procura um endereço: primeiro no geocodificador do sistema, depois no mapa público de ruas. Nunca falha. */
export async function buscaEndereco(digitado: string): Promise<RespostaDaBusca> {
  const texto = digitado.trim()
  if (!texto) return semResultado('Digite um endereço.')
  try {
    const lido = lerEnderecoDigitado(texto)
    // A null reply from the postal code leaves the parsed address as it was, so the search
    // continues with what was typed.
    const endereco = lido.cep ? juntarComCep(lido, await buscarCep(lido.cep)) : lido
    const usado = { numeroPedido: endereco.numero, bairroUsado: endereco.bairro }

    // The geocoder receives the typed text, not the completed address. It gives null when it
    // failed or is paused, which here counts as no results.
    const doServidor = (await geocodificarEndereco(texto, endereco.numero))?.resultados ?? []
    if (doServidor.length) {
      // A single result is accepted even when its number differs from the one asked for; with
      // several, the first must match.
      const automatico = doServidor.length === 1 || Boolean(doServidor[0]?.numeroConfere)
      return { fonte: 'google', resultados: doServidor, ...usado, automatico }
    }

    const resultados = await buscarNoMapaDeRuas(texto, endereco)
    if (!resultados.length) {
      return { ...semResultado('Endereço não encontrado — tente incluir bairro, cidade e UF (ou o CEP).'), ...usado }
    }
    // Stricter than for the geocoder: there must be one result and, if a number was asked for, it
    // must match. "Rua Augusta 500" with a single result at number 12 gives false.
    const automatico = resultados.length === 1 && (!endereco.numero || Boolean(resultados[0]?.numeroConfere))
    return { fonte: 'osm', resultados, ...usado, automatico }
  } catch {
    return semResultado('Falha na busca — verifique a internet.')
  }
}
