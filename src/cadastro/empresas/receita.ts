/*
 * Looks up a company by CNPJ in two public databases and turns either answer into the same
 * FichaDaReceita. consultarCnpj validates the number, tries the in-memory cache and then asks the
 * bases in turn through buscarComPrazo; the reader paired with each base cleans the fields, and
 * conferida decides whether the record can be used. Outside data is treated as unknown throughout:
 * a field that is absent or malformed becomes an empty or null value instead of an error.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { ufValida } from '@/data/endereco/ufs'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import type { EnderecoEmPartes, FichaDaReceita } from '../tipos'
import { capitalizarSeMaiusculas, digitosDeFora, textoLimpo } from './textoDeFora'

/**
 * import.meta.env is filled in by Vite; when the module runs without it, the empty object lets the
 * default addresses apply.
 */
const ajustes: Partial<ImportMetaEnv> = import.meta.env ?? {}

/** Bases públicas de CNPJ: a primeira responde em /{CNPJ}; a segunda, em /office/{CNPJ}. */
const PRIMEIRA_BASE: string = ajustes.VITE_SERVICO_DE_CNPJ || 'https://minhareceita.org'
/**
 * With ||, an empty setting also falls back to the default. A configured address should have no
 * final slash, because the path is appended with its own.
 */
const SEGUNDA_BASE: string = ajustes.VITE_SERVICO_DE_CNPJ_RESERVA || 'https://open.cnpja.com'

/**
 * Counted for each base separately, so a lookup in which both stay silent takes about twelve
 * seconds.
 */
const PRAZO_DA_BASE_MS = 6000

/**
 * 'nao-existe' is a definite answer from both bases, whereas 'falhou' leaves the question open and
 * carries a reason to show.
 */
export type ResultadoDaConsultaCnpj =
  | { tipo: 'invalido' }
  | { tipo: 'achou'; dados: FichaDaReceita }
  | { tipo: 'nao-existe' }
  | { tipo: 'falhou'; motivo: string }

type Resposta = Record<string, unknown>

/**
 * A missing or empty list ends up as a map without the expected fields, so callers can read from
 * it without testing first.
 */
const primeiroDe = (valor: unknown): Resposta => comoMapa(Array.isArray(valor) ? valor[0] : null)

/**
 * Null means the base didn't say, which must stay distinct from a real false.
 */
const simOuNao = (valor: unknown): boolean | null => (typeof valor === 'boolean' ? valor : null)

/**
 * Keeps the first ten characters, so 2024-06-01T03:00:00.000Z becomes 2024-06-01. Text of any
 * other shape gives an empty string.
 */
function diaDeFora(valor: unknown): string {
  const dia = textoLimpo(valor, 30).slice(0, 10)
  return /^\d{4}-\d{2}-\d{2}$/.test(dia) ? dia : ''
}

const SITUACOES: Record<string, FichaDaReceita['situacao']> = {
  1: 'nula',
  2: 'ativa',
  3: 'suspensa',
  4: 'inapta',
  8: 'baixada',
}

/**
 * The code decides and the written status is only the fallback. Number drops leading zeros, so
 * "02" finds 'ativa'; a missing code becomes 0, which has no entry, and the text is tried next.
 */
function situacaoDeFora(codigo: unknown, texto: unknown): FichaDaReceita['situacao'] {
  const escrita = textoLimpo(texto).toLowerCase()
  return (
    SITUACOES[Number(digitosDeFora(codigo))] ??
    Object.values(SITUACOES).find(situacao => situacao === escrita) ??
    'desconhecida'
  )
}

/**
 * The pattern must match the whole value: "s/n.", "SN" and "000" become S/N, while "100" is left
 * alone.
 */
const numeroDaCasa = (valor: unknown): string => textoLimpo(valor, 12).replace(/^(s\/?n\.?|0+)$/i, 'S/N')

/**
 * An address that fails the pattern is dropped, leaving the form field empty for the user to fill.
 */
function emailDeFora(valor: unknown): string {
  const email = textoLimpo(valor, 120).toLowerCase()
  return /^[^\s@]+@[^\s@]+\.[a-z]{2,}$/.test(email) ? email : ''
}

const palavrasDoEndereco = (valor: unknown): string => capitalizarSeMaiusculas(textoLimpo(valor))

function ruaComTipo(tipo: unknown, rua: unknown): string {
  const doTipo = textoLimpo(tipo, 30)
  const daRua = textoLimpo(rua)
  // The added space makes the comparison respect whole words: "Ruazinha" doesn't count as already
  // starting with "Rua".
  const jaTem = `${daRua} `.toLowerCase().startsWith(`${doTipo} `.toLowerCase())
  // The type is joined before the capitals are adjusted, so "DAS" is no longer the first word and
  // RUA + DAS FLORES gives "Rua das Flores". With no street name the result is empty, not the type
  // alone.
  return capitalizarSeMaiusculas(doTipo && daRua && !jaTem ? `${doTipo} ${daRua}` : daRua)
}

/**
 * The street arrives ready because each base composes it differently; the other parts come raw and
 * are cleaned in one place.
 */
type EnderecoDeFora = Record<Exclude<keyof EnderecoEmPartes, 'logradouro'>, unknown> & { logradouro: string }

/**
 * The widths restore zeros lost when a code was stored as a number: postal code 1310100 becomes
 * 01310100.
 */
const enderecoDeFora = (de: EnderecoDeFora): EnderecoEmPartes => ({
  cep: digitosDeFora(de.cep, 8),
  logradouro: de.logradouro,
  numero: numeroDaCasa(de.numero),
  complemento: palavrasDoEndereco(de.complemento),
  bairro: palavrasDoEndereco(de.bairro),
  municipio: palavrasDoEndereco(de.municipio),
  uf: ufValida(textoLimpo(de.uf, 2)),
  ibge: digitosDeFora(de.ibge, 7),
})

/**
 * Pads the code to its official width, so activity 111301 becomes 0111301.
 */
const comCodigo = (codigo: unknown, largura: number, descricao: unknown) => ({
  codigo: digitosDeFora(codigo, largura),
  descricao: textoLimpo(descricao),
})

/** Uma resposta de outro CNPJ, ou sem nome, não serve. */
function conferida(ficha: FichaDaReceita, pedido: string): FichaDaReceita | null {
  // The number asked for is cleaned before comparing, so punctuation in it doesn't cause a
  // refusal.
  return ficha.razaoSocial && ficha.cnpj === limparDocumento(pedido) && cnpjValido(ficha.cnpj) ? ficha : null
}

/**
 * Looked up by text, which covers both 1 and "1". Callers must use ?? for the missing case, since
 * false is a valid result here.
 */
const MATRIZ_OU_FILIAL: Record<string, boolean> = { 1: true, 2: false }

/**
 * Null means the answer can't be used, whether it was malformed, nameless or about another
 * company.
 */
export function lerFichaDaPrimeiraBase(resposta: unknown, cnpj: string, baseDe = ''): FichaDaReceita | null {
  const r = comoMapa(resposta)
  const ficha: FichaDaReceita = {
    cnpj: limparDocumento(textoLimpo(r.cnpj)),
    razaoSocial: textoLimpo(r.razao_social),
    nomeFantasia: textoLimpo(r.nome_fantasia),
    situacao: situacaoDeFora(r.situacao_cadastral, r.descricao_situacao_cadastral),
    situacaoDesde: diaDeFora(r.data_situacao_cadastral),
    matriz: MATRIZ_OU_FILIAL[textoLimpo(r.identificador_matriz_filial)] ?? null,
    endereco: enderecoDeFora({
      cep: r.cep,
      logradouro: ruaComTipo(r.descricao_tipo_de_logradouro, r.logradouro),
      numero: r.numero,
      complemento: r.complemento,
      bairro: r.bairro,
      municipio: r.municipio,
      uf: r.uf,
      ibge: r.codigo_municipio_ibge,
    }),
    telefone: digitosDeFora(r.ddd_telefone_1).slice(0, 11),
    email: emailDeFora(r.email),
    cnae: comCodigo(r.cnae_fiscal, 7, r.cnae_fiscal_descricao),
    natureza: comCodigo(r.codigo_natureza_juridica, 4, r.natureza_juridica),
    abertura: diaDeFora(r.data_inicio_atividade),
    simples: simOuNao(r.opcao_pelo_simples),
    mei: simOuNao(r.opcao_pelo_mei),
    fonte: 'Minha Receita',
    baseDe,
  }
  return conferida(ficha, cnpj)
}

export function lerFichaDaSegundaBase(resposta: unknown, cnpj: string): FichaDaReceita | null {
  // Each nested level passes through comoMapa, so an answer without address or company still reads
  // to the end and is judged by conferida.
  const r = comoMapa(resposta)
  const empresa = comoMapa(r.company)
  const endereco = comoMapa(r.address)
  const situacao = comoMapa(r.status)
  const atividade = comoMapa(r.mainActivity)
  const natureza = comoMapa(empresa.nature)
  // Only the first phone is used; its area and number are joined, 11 and 33334444 giving
  // 1133334444.
  const telefone = primeiroDe(r.phones)
  const ficha: FichaDaReceita = {
    cnpj: limparDocumento(textoLimpo(r.taxId)),
    razaoSocial: textoLimpo(empresa.name),
    nomeFantasia: textoLimpo(r.alias),
    situacao: situacaoDeFora(situacao.id, situacao.text),
    situacaoDesde: diaDeFora(r.statusDate),
    matriz: simOuNao(r.head),
    endereco: enderecoDeFora({
      cep: endereco.zip,
      logradouro: palavrasDoEndereco(endereco.street),
      numero: endereco.number,
      complemento: endereco.details,
      bairro: endereco.district,
      municipio: endereco.city,
      uf: endereco.state,
      ibge: endereco.municipality,
    }),
    telefone: (digitosDeFora(telefone.area) + digitosDeFora(telefone.number)).slice(0, 11),
    email: emailDeFora(primeiroDe(r.emails).address),
    cnae: comCodigo(atividade.id, 7, atividade.text),
    natureza: comCodigo(natureza.id, 4, natureza.text),
    abertura: diaDeFora(r.founded),
    simples: simOuNao(comoMapa(empresa.simples).optant),
    mei: simOuNao(comoMapa(empresa.simei).optant),
    fonte: 'CNPJá',
    baseDe: diaDeFora(r.updated),
  }
  return conferida(ficha, cnpj)
}

/**
 * Lets the caller replace the transport while keeping the signature of fetch, including the signal
 * that carries the deadline.
 */
export type Buscar = (endereco: string, opcoes: RequestInit) => Promise<Response>

/** O corpo só é lido de uma resposta de sucesso; passado o prazo, a busca falha como interrompida. */
async function buscarComPrazo(buscar: Buscar, endereco: string): Promise<{ status: number; dados: unknown }> {
  // One controller per request, so a deadline that expires on the first base doesn't cancel the
  // second.
  const controle = new AbortController()
  const relogio = setTimeout(() => controle.abort(), PRAZO_DA_BASE_MS)
  try {
    const resposta = await buscar(endereco, { headers: { Accept: 'application/json' }, signal: controle.signal })
    // The body is awaited inside the try, which keeps the timer running while it downloads. An
    // error status gives null data, which the readers then refuse.
    return { status: resposta.status, dados: resposta.ok ? await resposta.json() : null }
  } finally {
    // Runs on success and on failure alike, so no timer is left behind to fire after the request
    // has ended.
    clearTimeout(relogio)
  }
}

/**
 * The order is the order of asking, and the length is the number of 404s needed to declare a CNPJ
 * nonexistent.
 */
const BASES: { endereco: (cnpj: string) => string; ler: (dados: unknown, cnpj: string) => FichaDaReceita | null }[] = [
  { endereco: cnpj => `${PRIMEIRA_BASE}/${cnpj}`, ler: (dados, cnpj) => lerFichaDaPrimeiraBase(dados, cnpj) },
  { endereco: cnpj => `${SEGUNDA_BASE}/office/${cnpj}`, ler: lerFichaDaSegundaBase },
]

const motivoDoStatus = (status: number): string =>
  status === 429 ? 'muitas consultas seguidas' : `resposta inesperada (${status})`

/**
 * AbortError is the name the expired deadline produces; other thrown errors get the connection
 * reason.
 */
const motivoDaFalha = (erro: unknown): string =>
  erro instanceof Error && erro.name === 'AbortError' ? 'demorou demais' : 'sem conexão com a base da Receita'

/**
 * Lives as long as the page and holds only records that were found, so failures and 404s are asked
 * again. Each caller receives the same object and shouldn't modify it.
 */
const jaConsultados = new Map<string, FichaDaReceita>()

interface OpcoesDaConsulta {
  buscar?: Buscar
  /** Pergunta de novo às bases e não guarda a resposta. */
  semGuardar?: boolean
}

/** Procura o CNPJ nas bases públicas, uma depois da outra. Nunca falha: o motivo vem na resposta. */
export async function consultarCnpj(
  texto: string,
  { buscar = (endereco, opcoes) => fetch(endereco, opcoes), semGuardar = false }: OpcoesDaConsulta = {},
): Promise<ResultadoDaConsultaCnpj> {
  // The cleaned number serves as validation input, cache key and URL part, so differently
  // punctuated inputs lead to one entry.
  const cnpj = limparDocumento(texto)
  if (!cnpjValido(cnpj)) return { tipo: 'invalido' }
  const guardada = semGuardar ? undefined : jaConsultados.get(cnpj)
  if (guardada) return { tipo: 'achou', dados: guardada }

  let naoExiste = 0
  let motivo = ''
  for (const base of BASES) {
    try {
      const { status, dados } = await buscarComPrazo(buscar, base.endereco(cnpj))
      // Handled before the reader runs, so a 404 is counted without overwriting the reason left by
      // another base.
      if (status === 404) {
        naoExiste++
        continue
      }
      const ficha = base.ler(dados, cnpj)
      if (ficha) {
        if (!semGuardar) jaConsultados.set(cnpj, ficha)
        return { tipo: 'achou', dados: ficha }
      }
      // Reached both by error statuses and by a 200 whose record was refused, which is reported as
      // "resposta inesperada (200)".
      motivo = motivoDoStatus(status)
    } catch (erro) {
      // A failure is noted and the loop goes on, which gives the second base its chance after the
      // first one times out.
      motivo = motivoDaFalha(erro)
    }
  }
  // One 404 isn't enough: if the first base doesn't know the number and the second times out, the
  // result is 'falhou' with "demorou demais".
  return naoExiste === BASES.length
    ? { tipo: 'nao-existe' }
    : { tipo: 'falhou', motivo: motivo || 'a base da Receita não respondeu' }
}
