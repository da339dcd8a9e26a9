/*
 * Reads the operator's fixed-position return file and links each refusal to a person.
 * abrirArquivoDeRetorno checks the size, decodes the bytes and hands the text to lerRetornoDaVr,
 * which sorts the lines into header, refusals, footer and lines not understood.
 * ligarRecusasAsPessoas then works on that result with the people and the text that was sent, by
 * cited CPF and by line number. Nothing is kept between calls.
 */
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { normalizarTexto, soDigitos } from '@/data/texto/basico'
import { cnpjValido } from '@/data/texto/documento'
import { cpfCompleto } from '../../operadoras/arquivos/pessoa'
import { descricaoDoProduto, PRODUTOS_DA_VR } from '../../operadoras/vr/produtos'
import {
  classificarRecusa,
  NOS_PARAMETROS,
  PRODUTO_DO_ARQUIVO,
  PRODUTO_DO_PORTAL,
  rotulosDasRecusas,
  type TipoDaRecusa,
} from './catalogoDeRecusasDaVr'

export interface RecusaDaVr extends ReturnType<typeof classificarRecusa> {
  /**
   * Counted from 1 in the return file itself, unlike sequencial, which points into the sent file.
   */
  linhaDoRetorno: number
  /** A linha recusada, no arquivo que foi enviado. */
  sequencial: number | null
  texto: string
}

export interface RetornoDaVr {
  cnpj: string | null
  data: Dia | null
  hora: string | null
  recusas: RecusaDaVr[]
  naoEntendidas: number[]
  temRodape: boolean
}

const LARGURA = 350
const MIB = 1024 * 1024
/**
 * A refusal of these types may carry a line number, yet it isn't the fault of the person on that
 * line.
 */
const DO_PEDIDO_INTEIRO: readonly TipoDaRecusa[] = ['data-do-credito', 'cnpj', 'produto', 'produto-do-portal']

const ehCnpj = (texto: string) => /^\d{14}$/.test(texto) && cnpjValido(texto)

function lerCabecalho(linha: string) {
  // The CNPJ may start at 2 or 5; its check digits decide which. Neither position is 0, so the
  // falsy test below means "not found".
  const inicio = [2, 5].find(i => ehCnpj(linha.slice(i, i + 14)))
  if (!inicio) return null
  const data = /^((?:19|20)\d\d)(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])/.exec(linha.slice(inicio + 14))
  // 22 is the 14 digits of the CNPJ plus 8 of the date. The time is read by position, so it
  // survives an invalid date.
  const hora = /^([01]\d|2[0-3])([0-5]\d)([0-5]\d)/.exec(linha.slice(inicio + 22))
  return {
    cnpj: linha.slice(inicio, inicio + 14),
    data: data?.slice(1).join('-') ?? null,
    hora: hora?.slice(1).join(':') ?? null,
  }
}

function lerRecusa(linha: string, linhaDoRetorno: number): RecusaDaVr | null {
  // A full-width line ends in a nine-digit number that isn't part of the message. On a shorter
  // line the final digits are kept, as they may belong to the text.
  const texto = (linha.length >= LARGURA ? linha.replace(/\d{9}$/, '') : linha).slice(40).trim()
  if (!/^01\d{14}/.test(linha) || !texto) return null
  // "000000004" gives 4; anything other than nine digits gives null, and the refusal still counts.
  const sequencial = /^\d{9}$/.test(linha.slice(30, 39)) ? Number(linha.slice(30, 39)) : null
  return { linhaDoRetorno, sequencial, texto, ...classificarRecusa(texto) }
}

/** O produto se escolhe duas vezes, no arquivo e no upload; a VR acusa cada lado numa linha. */
function casarProdutoDoPortal(recusas: RecusaDaVr[]): RecusaDaVr[] {
  const par = [PRODUTO_DO_PORTAL, PRODUTO_DO_ARQUIVO].map(teste =>
    recusas.find(({ tipo, texto }) => tipo === 'produto-do-portal' && teste.test(normalizarTexto(texto))),
  )
  const [portal, arquivo] = par.map(recusa => recusa?.citado.map(c => c.toUpperCase()).find(c => /^[A-Z]{3}$/.test(c)))
  // Both codes are needed to say which product was chosen where; with one side missing the
  // refusals stay as they were.
  if (!portal || !arquivo) return recusas
  const doPortal = PRODUTOS_DA_VR.get(portal)
  const doArquivo = PRODUTOS_DA_VR.get(arquivo)
  const instrucao = doArquivo?.noPortal.replace(/^No portal/, 'no portal') ?? `no portal, escolha o produto ${arquivo}.`
  const troca =
    doPortal?.irmao === arquivo || doArquivo?.irmao === portal
      ? `gere o pedido com o produto ${portal}: troque em ${NOS_PARAMETROS} e gere de novo.`
      : `troque o produto em ${NOS_PARAMETROS} e gere o pedido de novo.`
  const textos = {
    explicacao: `Você escolheu no portal da VR o produto ${descricaoDoProduto(portal)}, mas o arquivo é do produto ${descricaoDoProduto(arquivo)}. O arquivo está certo: o produto escolhido no upload é que não casa com ele.`,
    oQueFazer: `Refaça o upload do MESMO arquivo: ${instrucao} Ou, se a empresa quer comprar como ${descricaoDoProduto(portal)}, ${troca}`,
  }
  // par holds the very objects found in recusas, so includes picks out those two by identity. They
  // get the same words, and copies are returned.
  return recusas.map(recusa => (par.includes(recusa) ? { ...recusa, ...textos } : recusa))
}

export function lerRetornoDaVr(texto: string): RetornoDaVr {
  const retorno: RetornoDaVr = { cnpj: null, data: null, hora: null, recusas: [], naoEntendidas: [], temRodape: false }
  for (const [i, crua] of texto.split(/\r?\n/).entries()) {
    // A byte order mark left in place would hide the "00" of the first line.
    const linha = crua.replace(/^\uFEFF/, '')
    const cabecalho = linha.startsWith('00') && lerCabecalho(linha)
    const recusa = lerRecusa(linha, i + 1)
    if (cabecalho) Object.assign(retorno, cabecalho)
    else if (recusa) retorno.recusas.push(recusa)
    else if (linha.startsWith('99')) retorno.temRodape = true
    else if (linha.trim()) retorno.naoEntendidas.push(i + 1)
  }
  return { ...retorno, recusas: casarProdutoDoPortal(retorno.recusas) }
}

/**
 * Where the CPF starts in each record type: 2 + 14 characters for 30, and three more for 60. Other
 * records, such as 10, yield no person.
 */
const INICIO_DO_CPF: Record<string, number> = { 30: 16, 60: 19 }

export function ligarRecusasAsPessoas<P extends { cpf: string | null }>(
  { recusas }: RetornoDaVr,
  pessoas: readonly P[],
  arquivoEnviado?: string | null,
) {
  // Both sides must have the full 11 digits: "1234567890" on file has to meet "01234567890" in the
  // refusal. People without a CPF are left out, and of two with the same CPF the last stays.
  const porCpf = new Map(pessoas.flatMap(pessoa => (pessoa.cpf ? [[cpfCompleto(pessoa.cpf), pessoa] as const] : [])))
  const enviadas = arquivoEnviado?.split(/\r?\n/) ?? []
  function naLinha({ sequencial, tipo }: RecusaDaVr) {
    // sequencial counts from 1, the array from 0. Null, zero or a number past the end falls back
    // to an empty line, hence to no person.
    const linha = (sequencial && !DO_PEDIDO_INTEIRO.includes(tipo) && enviadas[sequencial - 1]) || ''
    const registro = linha.slice(0, 2)
    const inicio = INICIO_DO_CPF[registro]
    const pessoa = inicio && porCpf.get(linha.slice(inicio, inicio + 11))
    return pessoa ? { pessoa, registro } : null
  }
  return recusas.map(recusa => ({
    ...recusa,
    pessoa: recusa.cpfs.map(cpf => porCpf.get(cpf)).find(Boolean) ?? null,
    naLinhaDoArquivo: naLinha(recusa),
  }))
}

/**
 * Null means the two can't be compared, which callers must not take for a mismatch.
 */
export const cnpjDoRetornoBate = ({ cnpj }: RetornoDaVr, daEmpresa: string | null | undefined): boolean | null =>
  cnpj && ehCnpj(soDigitos(daEmpresa)) ? cnpj === soDigitos(daEmpresa) : null

export function resumoDoRetorno({ recusas }: RetornoDaVr): string {
  const tipos = [...agruparPor(recusas, ({ tipo }) => rotulosDasRecusas[tipo].toLowerCase())]
  const contagem = tipos.map(([rotulo, { length }]) => `${rotulo} ${length}`).join(', ')
  return `leu o retorno da VR: ${recusas.length ? `${recusas.length} recusa(s) — ${contagem}` : 'nenhuma recusa'}`
}

/**
 * 52998224725 becomes ***.982.***-**.
 */
export const mascararCpf = (cpf: string | null | undefined): string =>
  cpf ? `***.${cpfCompleto(cpf).slice(3, 6)}.***-**` : ''

/** Com `retorno` nulo, a leitura anterior também deixa de valer. */
export async function abrirArquivoDeRetorno(
  arquivo: File,
): Promise<{ retorno?: RetornoDaVr | null; nome?: string; mensagem?: string }> {
  // The size is checked before the content is loaded into memory.
  if (arquivo.size > 2 * MIB)
    return {
      mensagem: `O arquivo tem ${(arquivo.size / MIB).toFixed(1)} MB — o retorno da VR tem poucos KB. Confira se escolheu o arquivo certo.`,
    }
  try {
    const retorno = lerRetornoDaVr(decodificarTexto(await arquivo.arrayBuffer()))
    // A header alone is enough: a return without refusals is good news, not a wrong file.
    if (retorno.cnpj || retorno.recusas.length) return { retorno, nome: arquivo.name }
    return {
      retorno: null,
      mensagem:
        'Este arquivo não parece um retorno da VR: não tem o cabeçalho "00" nem linhas de recusa "01". Confira se é o arquivo que o portal devolveu para este pedido.',
    }
  } catch (erro) {
    return {
      mensagem: `Não consegui ler o arquivo (${(erro as Error)?.message || 'erro desconhecido'}). Tente de novo ou baixe o retorno outra vez no portal.`,
    }
  }
}
