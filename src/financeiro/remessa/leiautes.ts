/*
 * Describes, field by field, the content of a fixed-width payment file with records of 240
 * characters. leiauteDoBanco picks a builder by bank code; the builder closes over one Arquivo and
 * returns the strings of the headers and trailers, plus functions that take one payment. Banks
 * other than 341 go through febraban, with a Variante for what differs, while 341 has its own
 * drawing. Position comes only from order and width, so changing one width shifts whatever follows
 * it in the record.
 */
import { soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { bancoDaRemessa } from './bancos'
import { brancos, inscricao, numero, RemessaRecusada, texto, zeros } from './campos'
import { TAMANHO_DA_CHAVE } from './pagamentos'
import type { ContaDaRemessa, PadroesDoBanco, PagamentoDaRemessa } from './tipos'

export interface Arquivo {
  conta: ContaDaRemessa & PadroesDoBanco
  nsa: number
  /** DDMMAAAAHHMMSS. */
  geradoEm: string
  /** DDMMAAAA. */
  pagarEm: string
}

export interface Pix extends PagamentoDaRemessa {
  chave: string
  etiqueta: string
  /** Conta de 1. */
  ordem: number
}

/** Os campos de cada registro da posição 9 em diante (dos segmentos, da 15). O que sobra até a 240 fica em branco. */
export interface Leiaute {
  doArquivo: string[]
  doLote: string[]
  /** Os números dos segmentos A e B de um pagamento. */
  sequencia: (ordem: number) => [number, number]
  segmentoA: (pix: Pix) => string[]
  segmentoB: (pix: Pix) => string[]
  /** Depois dos totais. */
  fimDoLote: string
  fimDoArquivo: string
}

const PIX_POR_CHAVE = '45'
const CAMARA_DO_PIX = '009'
const TIPO_DE_INSCRICAO: Record<number, string> = { 11: '1', 14: '2' }

/**
 * The order of the tests matters: an e-mail may hold a hyphen or start with a plus sign, so "@" is
 * looked for first. What has none of the three marks, such as the bare digits of a CPF, gets 03.
 */
function tipoDaChave(chave: string): string {
  if (chave.includes('@')) return '02'
  if (chave.startsWith('+')) return '01'
  return chave.includes('-') ? '04' : '03'
}

/**
 * One digit for the kind of document and then its number: 11 characters give 1, 14 give 2 and
 * other lengths give 0.
 */
const favorecido = ({ cpf }: Pix) => (TIPO_DE_INSCRICAO[limparDocumento(cpf).length] ?? '0') + inscricao(cpf)

const operacao = ({ tipoServico, versaoLote }: PadroesDoBanco, forma: string) =>
  `C${numero(tipoServico, 2)}${numero(forma, 2)}${numero(versaoLote, 3)} `

/** O que muda de um banco para outro entre os que seguem o desenho da FEBRABAN. */
interface Variante {
  convenio: string
  nomeDoBanco?: string
  forma: string
  fimDoCep: string
  camara: string
  seuNumero: (pix: Pix) => string | undefined
  finalidade: string
  iniciacao: (pix: Pix) => string
  enderecoDoFavorecido: string
  fimDoArquivo: string
}

function febraban({ conta, nsa, geradoEm, pagarEm }: Arquivo, variante: Variante): Leiaute {
  const empresa = [
    '2',
    inscricao(conta.cnpj),
    texto(variante.convenio, 20),
    numero(conta.agencia, 5),
    texto(conta.agenciaDv, 1),
    numero(conta.conta, 12),
    texto(conta.contaDv, 1),
    ' ',
    texto(conta.nomeEmpresa, 30),
  ]
  return {
    doArquivo: [
      brancos(9),
      ...empresa,
      texto(variante.nomeDoBanco, 30),
      brancos(10),
      '1',
      geradoEm,
      numero(nsa, 6),
      numero(conta.versaoArquivo, 3),
      zeros(5),
    ],
    doLote: [
      operacao(conta, variante.forma),
      ...empresa,
      brancos(70),
      zeros(5),
      brancos(35),
      zeros(5),
      variante.fimDoCep,
    ],
    // A payment takes two consecutive numbers: the first gets 1 and 2, the third 5 and 6.
    sequencia: ordem => [2 * ordem - 1, 2 * ordem],
    // Counting from position 15, the fields before the date add up to 79, so the date starts at 94
    // and the amount takes 120 to 134. banco341 divides the stretches around them differently but
    // lands on the same positions.
    segmentoA: pix => [
      '000',
      variante.camara,
      zeros(8),
      ' ',
      zeros(12),
      brancos(2),
      texto(pix.nome, 30),
      texto(variante.seuNumero(pix), 20),
      pagarEm,
      'BRL',
      zeros(15),
      numero(pix.valorCentavos, 15),
      brancos(20),
      zeros(23),
      brancos(40),
      texto(variante.finalidade, 12),
      '0',
    ],
    // padEnd fills but does not cut: a key above 99 characters would overflow its field, and
    // conferirPagamentosDaRemessa reports such a key.
    segmentoB: pix => [
      texto(variante.iniciacao(pix), 3),
      favorecido(pix),
      variante.enderecoDoFavorecido.padEnd(95),
      pix.chave.padEnd(TAMANHO_DA_CHAVE),
    ],
    fimDoLote: zeros(6),
    fimDoArquivo: variante.fimDoArquivo,
  }
}

const generico = (arquivo: Arquivo): Leiaute =>
  febraban(arquivo, {
    convenio: arquivo.conta.convenio ?? '',
    nomeDoBanco: bancoDaRemessa(arquivo.conta.bancoCodigo)?.nome,
    forma: arquivo.conta.formaLancamento,
    fimDoCep: '',
    camara: '000',
    seuNumero: ({ referencia }) => referencia,
    finalidade: '',
    iniciacao: () => '',
    enderecoDoFavorecido: brancos(30) + zeros(5) + brancos(50) + zeros(8),
    fimDoArquivo: zeros(6),
  })

function banco033(arquivo: Arquivo): Leiaute {
  const { agencia, convenio } = arquivo.conta
  // Refused before anything is built, because the number is part of the 20-character code below: 4
  // for the prefix, 4 for agencia and 12 for convenio. With 1234 and 5678 it reads
  // 00331234000000005678.
  if (!soDigitos(convenio))
    throw new RemessaRecusada(
      'o Santander exige o CÓDIGO DO CONVÊNIO (12 dígitos). Peça ao seu gerente e preencha em “Contas bancárias”.',
    )
  return febraban(arquivo, {
    convenio: `0033${numero(agencia, 4)}${numero(convenio, 12)}`,
    nomeDoBanco: 'BANCO SANTANDER',
    forma: PIX_POR_CHAVE,
    fimDoCep: '000',
    camara: CAMARA_DO_PIX,
    seuNumero: ({ etiqueta }) => etiqueta,
    finalidade: '01',
    iniciacao: ({ chave }) => tipoDaChave(chave),
    enderecoDoFavorecido: '',
    fimDoArquivo: '',
  })
}

/**
 * nsa is not used here: the 14 zeros after geradoEm cover what febraban fills with the number (6),
 * the version (3) and five zeros. The version goes near the start of the record instead.
 */
function banco341({ conta, geradoEm, pagarEm }: Arquivo): Leiaute {
  const empresa = [
    '2',
    inscricao(conta.cnpj),
    brancos(20),
    numero(conta.agencia, 5),
    ' ',
    numero(conta.conta, 12),
    ' ',
    texto(conta.contaDv || conta.agenciaDv || '0', 1),
    texto(conta.nomeEmpresa, 30),
  ]
  return {
    doArquivo: [
      brancos(6),
      numero(conta.versaoArquivo, 3),
      ...empresa,
      texto('BANCO ITAU SA', 30),
      brancos(10),
      '1',
      geradoEm,
      zeros(14),
    ],
    doLote: [operacao(conta, PIX_POR_CHAVE), ...empresa, brancos(70), zeros(5), brancos(35), zeros(8)],
    // Segments A and B share the number of their payment, so the third one gives 3 and 3.
    sequencia: ordem => [ordem, ordem],
    segmentoA: pix => [
      '000',
      CAMARA_DO_PIX,
      zeros(23),
      texto(pix.nome, 30),
      texto(pix.etiqueta, 20),
      pagarEm,
      'REA',
      brancos(8),
      '04',
      zeros(5),
      numero(pix.valorCentavos, 15),
      brancos(20),
      zeros(23),
      texto(pix.referencia, 20),
      zeros(6),
      inscricao(pix.cpf),
      brancos(12),
      '0',
    ],
    segmentoB: pix => [tipoDaChave(pix.chave), ' ', favorecido(pix), brancos(95), pix.chave],
    fimDoLote: '',
    fimDoArquivo: '',
  }
}

/**
 * The keys are text with the leading zero, and bancoCodigo has to match them exactly; a code
 * without an entry falls to generico.
 */
const LEIAUTES: Record<string, (arquivo: Arquivo) => Leiaute> = { '033': banco033, '341': banco341 }

export const leiauteDoBanco = (arquivo: Arquivo): Leiaute => (LEIAUTES[arquivo.conta.bancoCodigo] ?? generico)(arquivo)
