/*
 * Builds the invitation by picking a template, turning the recipient into a table of names and
 * texts, and filling one from the other. Filling first resolves blocks that open and close on one
 * line, then walks the lines with a stack of open blocks and replaces the variables in those that
 * survive. An empty value removes its whole line, while a name missing from the table stays as
 * written.
 */
import { caminhoDoAppDeCampo } from '@/sessao/ajustes'
import { conviteModeloPadrao, semInstalarOApp, variaveisDoConvite } from './modelo'

export interface DadosDoConvite {
  nome: string
  codigoEmpresa: string
  usuario?: string
  email?: string
  senha?: string
  /** O endereço do site, sem barra no fim. */
  origem: string
  ehCampo: boolean
  /** Vazio onde não há aplicativo para baixar. */
  linkApk?: string
}

type Valores = Readonly<Record<string, string>>

/**
 * Letters of any alphabet are accepted, so `{saudação}` is a variable too. The `\p` classes need
 * the `u` flag on each expression built from this.
 */
const NOME = '[\\p{L}\\p{N}_]+'
const VARIAVEL = new RegExp(`\\{(${NOME})\\}`, 'gu')
const MARCA_DE_BLOCO = new RegExp(`\\{[#/]${NOME}\\}`, 'gu')
/**
 * `\1` makes the closing name match the opening one. The dot does not cross line breaks, so blocks
 * spread over several lines are left to `preencherModelo`.
 */
const BLOCO_NA_LINHA = new RegExp(`\\{#(${NOME})\\}(.*?)\\{/\\1\\}`, 'gu')
const LINHA_QUE_ABRE = new RegExp(`^\\{#(${NOME})\\}$`, 'u')
const LINHA_QUE_FECHA = new RegExp(`^\\{/${NOME}\\}$`, 'u')

/**
 * Looks only at own properties, so `{toString}` is unknown rather than an inherited function.
 */
const valorDe = (valores: Valores, nome: string): string | undefined =>
  Object.hasOwn(valores, nome) ? valores[nome] : undefined

function valoresDoConvite(dados: DadosDoConvite): Valores {
  const { codigoEmpresa, origem, ehCampo } = dados
  const nome = dados.nome.trim()
  return {
    nome: nome || 'colega',
    primeiro_nome: nome.split(/\s+/)[0] || 'colega',
    codigo_empresa: codigoEmpresa,
    usuario: dados.usuario ?? '',
    email: dados.email ?? '',
    senha: dados.senha ?? '',
    link_sistema: `${origem}/login?empresa=${codigoEmpresa}`,
    link_app: ehCampo ? `${origem}${caminhoDoAppDeCampo(codigoEmpresa)}` : '',
    link_apk: ehCampo ? (dados.linkApk ?? '') : '',
    campo: ehCampo ? 'sim' : '',
  }
}

function resolverBlocosNaLinha(modelo: string, valores: Valores): string {
  const resolvido = modelo.replace(BLOCO_NA_LINHA, (_, nome: string, dentro: string) =>
    valorDe(valores, nome) ? dentro : '',
  )
  // Removing outer markers can expose inner blocks, so passes repeat until nothing changes.
  // `{#usuario}, {#email}e{/email}{usuario}{/usuario}` becomes `, {#email}e{/email}{usuario}`,
  // then `, {usuario}` when there is no e-mail. It ends because each change shortens the text.
  return resolvido === modelo ? modelo : resolverBlocosNaLinha(resolvido, valores)
}

/** Uma linha some inteira quando usa uma variável que a pessoa não tem. */
export function preencherModelo(modelo: string, valores: Valores): string {
  // One entry per open block, innermost last. A line is kept only if no entry is false, so a
  // visible block inside a hidden one stays hidden.
  const abertos: boolean[] = []
  const linhas: string[] = []
  for (const linha of resolverBlocosNaLinha(modelo.replace(/\r\n?/g, '\n'), valores).split('\n')) {
    const abre = LINHA_QUE_ABRE.exec(linha.trim())
    if (abre) abertos.push(Boolean(valorDe(valores, abre[1]!)))
    else if (LINHA_QUE_FECHA.test(linha.trim())) abertos.pop()
    else if (!abertos.includes(false) && !faltaValor(linha, valores))
      linhas.push(linha.replace(VARIAVEL, (inteira, nome: string) => valorDe(valores, nome) ?? inteira))
  }
  // Dropped lines can leave several blank ones in a row; these collapse into one.
  return linhas
    .join('\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
}

/**
 * Only an empty string counts as missing; an unknown name gives undefined and keeps its line.
 */
const faltaValor = (linha: string, valores: Valores): boolean =>
  [...linha.matchAll(VARIAVEL)].some(([, nome]) => valorDe(valores, nome!) === '')

export function montarConvite(dados: DadosDoConvite, doAmbiente?: string | null): string {
  const modelo = doAmbiente?.trim() ? doAmbiente : conviteModeloPadrao
  return preencherModelo(dados.linkApk ? modelo : semInstalarOApp(modelo), valoresDoConvite(dados))
}

/** As variáveis que nunca serão preenchidas: quem edita o modelo é avisado delas. */
export function variaveisDesconhecidas(modelo: string): string[] {
  const conhecidas = new Set(variaveisDoConvite.map(({ nome }) => nome))
  const usadas = [...modelo.replace(MARCA_DE_BLOCO, '').matchAll(VARIAVEL)].map(([, nome]) => nome!)
  return [...new Set(usadas)].filter(nome => !conhecidas.has(nome))
}
