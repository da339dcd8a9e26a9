/*
 * Builds the text of a static Pix code from nested fields of id, length and value, closed by a
 * checksum. `problemaDoPix` is the gate: the builder returns null whenever it finds a problem, so
 * callers can show its sentence as the reason.
 */
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import { chavePixValida, normalizarChavePix } from './chavePix'

export interface DadosDoPix {
  chave?: string | null
  nome?: string | null
  cidade?: string | null
  valorCentavos?: number
  identificador?: string | null
}

const ARRANJO = 'br.gov.bcb.pix'
/**
 * A key over the limit is refused, while the other texts are cut. With 77 characters, field 26
 * reaches 18 + 81 = 99, the most a two-digit length can hold.
 */
const MAXIMO = { chave: 77, nome: 25, cidade: 15, identificador: 25 }

const bytesDe = (texto: string) => new TextEncoder().encode(texto)

/**
 * The length counts bytes, not characters: `53` with `986` gives `5303986`.
 */
const campo = (id: string, valor: string) => `${id}${String(bytesDe(valor).length).padStart(2, '0')}${valor}`

/**
 * NFD splits letters from their accents, so dropping non-ASCII turns São into SAO. The last trim
 * removes a space left at the cut.
 */
const textoDoPix = (texto: string | null | undefined, maximo: number): string =>
  (texto ?? '')
    .normalize('NFD')
    .replace(/[^ -~]/g, '')
    // Um papel mostra dois brancos seguidos como um, e o código copiado dele já não seria este.
    .replace(/ +/g, ' ')
    .trim()
    .toUpperCase()
    .slice(0, maximo)
    .trim()

/** CRC-16/CCITT-FALSE. */
export function crcDoPix(texto: string): string {
  let crc = 0xffff
  for (const byte of bytesDe(texto)) {
    crc ^= byte << 8
    // The mask keeps the register at 16 bits after each shift.
    for (let bit = 0; bit < 8; bit++) crc = (crc & 0x8000 ? (crc << 1) ^ 0x1021 : crc << 1) & 0xffff
  }
  return crc.toString(16).toUpperCase().padStart(4, '0')
}

export function problemaDoPix({ chave, nome, cidade }: DadosDoPix): string | null {
  const normalizada = normalizarChavePix(chave)
  if (!normalizada) return 'Falta a chave Pix da empresa.'
  if (normalizada.length > MAXIMO.chave) return 'Chave Pix longa demais.'
  if (!chavePixValida(normalizada))
    return 'Chave Pix não parece válida (use CPF/CNPJ, e-mail, telefone ou chave aleatória).'
  if (!textoDoPix(nome, MAXIMO.nome)) return 'Falta o nome do recebedor.'
  return textoDoPix(cidade, MAXIMO.cidade) ? null : 'Falta a cidade do recebedor.'
}

/** O "copia e cola" de um Pix estático. */
export function montarBrCodePix(dados: DadosDoPix): string | null {
  if (problemaDoPix(dados)) return null
  const centavos = Math.round(dados.valorCentavos ?? 0)
  const identificador = textoDoPix(dados.identificador, MAXIMO.identificador).replace(/[^A-Z0-9]/g, '')
  const corpo = [
    campo('00', '01'),
    campo('26', campo('00', ARRANJO) + campo('01', normalizarChavePix(dados.chave))),
    campo('52', '0000'),
    campo('53', '986'),
    centavos > 0 ? campo('54', decimalDosCentavos(centavos)) : '',
    campo('58', 'BR'),
    campo('59', textoDoPix(dados.nome, MAXIMO.nome)),
    campo('60', textoDoPix(dados.cidade, MAXIMO.cidade)),
    campo('62', campo('05', identificador || '***')),
    '6304',
  ].join('')
  // The checksum also covers its own id and length, `6304`, which is why they already close the
  // body.
  return corpo + crcDoPix(corpo)
}
