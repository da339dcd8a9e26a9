/*
 * Decodes a little-endian binary table into records keyed by field name, or gives back a refusal
 * text. One Cursor passes from lerTabela to lerCampo and lerValor, and each read moves its
 * position, so the calls must follow the byte order: header, field list, record count, values.
 * Lengths are checked with exigir before the bytes are taken. Failures are thrown inside and
 * become a result with ok false at the entry point.
 */
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { PROGRAMA_DE_FORA } from '@/folha/programaDeFora'
import { type Leitura, LIMITE_DO_ARQUIVO } from './tipos'

export type RegistroExportado = Record<string, string | number | boolean | null>

interface Campo {
  nome: string
  tipo: number
  tamanho: number
}

type Exportacao = {
  tabela: string | null
  versaoDaTabela: string | null
  campos: Campo[]
  registros: RegistroExportado[]
}

const ajustes: Partial<ImportMetaEnv> = import.meta.env ?? {}
const VERSAO_LIDA = Number(ajustes.VITE_VERSAO_DA_EXPORTACAO_CDS || 1)

/**
 * Day count that diaDe subtracts to reach the JavaScript epoch: a stored 719163 gives the first
 * day of 1970, and 719164 the day after.
 */
const DIA_DE_1970 = 719_163
const MS_DO_DIA = 86_400_000
const TEXTO = new TextDecoder('windows-1252')

/**
 * Marks messages already worded for the user; lerExportacaoAlterdata wraps the text of other
 * errors.
 */
class ArquivoRecusado extends Error {}

function exigir(condicao: boolean, motivo: string): void {
  if (!condicao) throw new ArquivoRecusado(motivo)
}

class Cursor {
  private posicao = 0
  constructor(private readonly bytes: Uint8Array) {}
  get restam(): number {
    return this.bytes.length - this.posicao
  }
  tirar(quantos: number): DataView {
    this.posicao += quantos
    // The position has already moved, so it is wound back for the offset. byteOffset matters when
    // the Uint8Array is a window on a larger buffer; there DataView checks the buffer's end and
    // not the window's, so callers compare with restam first.
    return new DataView(this.bytes.buffer, this.bytes.byteOffset + this.posicao - quantos, quantos)
  }
  de16 = () => this.tirar(2).getUint16(0, true)
  de32 = () => this.tirar(4).getUint32(0, true)
}

function diaDe(ms: number): string | null {
  const data = new Date(ms - DIA_DE_1970 * MS_DO_DIA)
  // An out-of-range day makes an invalid Date, on which toISOString would throw; null loses one
  // value and not the whole file.
  return Number.isNaN(+data) ? null : data.toISOString().slice(0, 10)
}

/**
 * Smallest byte length and reader by type number. Below the minimum lerValor gives null, so a type
 * 3 value of 2 bytes is null, not an error.
 */
const LEITORES: Record<number, [minimo: number, (valor: DataView) => RegistroExportado[string]]> = {
  2: [2, valor => valor.getInt16(0, true)],
  3: [4, valor => valor.getInt32(0, true)],
  5: [1, valor => (valor.byteLength > 1 ? valor.getUint16(0, true) : valor.getUint8(0)) !== 0],
  6: [8, valor => valor.getFloat64(0, true)],
  9: [4, valor => diaDe(valor.getInt32(0, true) * MS_DO_DIA)],
  11: [8, valor => diaDe(valor.getFloat64(0, true))],
}

function lerCampo(cursor: Cursor): Campo {
  exigir(cursor.restam >= 2, 'O arquivo terminou no meio da lista de campos — está incompleto. Exporte de novo.')
  const letras = cursor.de16()
  // The 8 bytes after the name are type (2), size (2) and the 4 skipped below, so a 10-letter name
  // needs 18 bytes left.
  exigir(
    letras >= 1 && letras <= 128 && cursor.restam >= letras + 8,
    `A lista de campos do arquivo está torta — não é a exportação do ${PROGRAMA_DE_FORA} ou está corrompida.`,
  )
  const campo = { nome: TEXTO.decode(cursor.tirar(letras)), tipo: cursor.de16(), tamanho: cursor.de16() }
  exigir(/^[A-Za-z_]\w*$/.test(campo.nome), 'Um nome de campo do arquivo não é legível — o arquivo está corrompido.')
  cursor.tirar(4)
  return campo
}

function lerValor(cursor: Cursor, tipo: number, qual: string): RegistroExportado[string] {
  exigir(cursor.restam >= 4, `O arquivo terminou no meio do registro ${qual} — está incompleto. Exporte de novo.`)
  const tamanho = cursor.de32()
  exigir(
    tamanho <= 1_000_000 && tamanho <= cursor.restam,
    `O registro ${qual} está cortado ou corrompido — exporte de novo.`,
  )
  const valor = cursor.tirar(tamanho)
  // Types without an entry are read as windows-1252 text, and a zero length becomes null.
  const [minimo, ler] = LEITORES[tipo] ?? [1, () => TEXTO.decode(valor)]
  return tamanho < minimo ? null : ler(valor)
}

function lerTabela(cursor: Cursor): Exportacao {
  const versao = cursor.de16()
  const quantos = cursor.de16()
  exigir(
    versao === VERSAO_LIDA,
    `Este arquivo é de outra versão da exportação do ${PROGRAMA_DE_FORA} (${versao}; o sistema lê a versão ${VERSAO_LIDA}). Mande o arquivo para o suporte conferir.`,
  )
  exigir(
    quantos >= 3 && quantos <= 500,
    `O cabeçalho do arquivo não é o da exportação do ${PROGRAMA_DE_FORA} (número de campos impossível).`,
  )
  const campos = Array.from({ length: quantos }, () => lerCampo(cursor))
  const falta = ['cdChamada', 'NmEvento'].find(exigido => !campos.some(({ nome }) => nome === exigido))
  exigir(!falta, `O arquivo não tem o campo ${falta}: não é a tabela de eventos (rubricas) do ${PROGRAMA_DE_FORA}.`)
  exigir(cursor.restam >= 6, 'O arquivo terminou antes dos registros — está incompleto. Exporte de novo.')
  cursor.tirar(2)
  const total = cursor.de32()
  exigir(total <= 100_000, 'O arquivo diz ter mais de 100 mil registros — não é uma tabela de eventos.')
  // Array.from and map run in order, which keeps the cursor in step: record by record, and field
  // by field inside each. With a total of 0, tabela and versaoDaTabela become null.
  const registros = Array.from({ length: total }, (_, i) =>
    Object.fromEntries(campos.map(({ nome, tipo }) => [nome, lerValor(cursor, tipo, `${i + 1} de ${total}`)])),
  )
  const texto = (valor: unknown) => (typeof valor === 'string' ? valor : null)
  return {
    tabela: texto(registros[0]?.ALTERDATA_TIPO),
    versaoDaTabela: texto(registros[0]?.ALTERDATA_VERSAO),
    campos,
    registros,
  }
}

export function lerExportacaoAlterdata(arquivo: Uint8Array | ArrayBuffer): Leitura<Exportacao> {
  try {
    const bytes = arquivo instanceof ArrayBuffer ? new Uint8Array(arquivo) : arquivo
    exigir(
      ArrayBuffer.isView(bytes) && bytes.length >= 10,
      `O arquivo está vazio ou não é a exportação do ${PROGRAMA_DE_FORA}.`,
    )
    exigir(
      bytes.length <= LIMITE_DO_ARQUIVO,
      `O arquivo passa de ${tamanhoEmTexto(LIMITE_DO_ARQUIVO)} — uma tabela de eventos tem bem menos que isso.`,
    )
    const cursor = new Cursor(bytes)
    const tabela = lerTabela(cursor)
    const sobra = `Sobraram ${cursor.restam} bytes depois do último registro — confira se a exportação veio inteira.`
    // Leftover bytes only warn; the records read are still returned.
    return { ok: true, ...tabela, avisos: cursor.restam ? [sobra] : [] }
  } catch (erro) {
    const { message } = erro as Error
    const motivo =
      erro instanceof ArquivoRecusado ? message : `O arquivo não pôde ser lido (${message || 'formato desconhecido'}).`
    return { ok: false, motivo }
  }
}
