/*
 * Turns the digits typed from a Brazilian payment slip into bank, due date and amount, or into a
 * message the person can act on. The entry point strips everything but digits and routes by
 * length: 47 goes to the bank slip reader, 48 starting with 8 to the utility and tax reader. Each
 * reader cuts the line into fields, checks each field's own last digit, and then picks values by
 * position. Failures come back as values with a reason, not as exceptions.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { soDigitos } from '@/data/texto/basico'

export type LeituraDoBoleto =
  | {
      ok: true
      tipo: 'cobranca' | 'arrecadacao'
      bancoCodigo: string | null
      bancoNome: string | null
      vencimentoISO: Dia | null
      valorCentavos: number | null
    }
  | { ok: false; motivo: string }

const falha = (motivo: string): LeituraDoBoleto => ({ ok: false, motivo })

const DIGITO_ERRADO =
  'dígito verificador não confere — algum número saiu errado ao copiar. Confira a linha e cole de novo.'

const daDireita = (digitos: string) => [...digitos].reverse().map(Number)

/**
 * Weights alternate 2, 1, 2 from the right, and a two-digit product counts as the sum of its
 * digits, which is what subtracting 9 gives. For 123: 6 + 2 + 2 = 10, so the digit is 0; the outer
 * remainder turns 10 into 0.
 */
function modulo10(digitos: string): number {
  const produtos = daDireita(digitos).map((digito, i) => digito * (i % 2 ? 1 : 2))
  const soma = produtos.reduce((total, produto) => total + (produto > 9 ? produto - 9 : produto), 0)
  return (10 - (soma % 10)) % 10
}

/**
 * Weights run 2 to 9 from the right and then start over. For 123: 6 + 6 + 4 = 16, remainder 5,
 * digit 6. Remainders 0 and 1 would give 11 and 10, which do not fit in one digit, so both become
 * 0.
 */
function modulo11(digitos: string): number {
  const resto = daDireita(digitos).reduce((soma, digito, i) => soma + digito * (2 + (i % 8)), 0) % 11
  return resto < 2 ? 0 : 11 - resto
}

const confere = (campo: string, modulo: typeof modulo10) => modulo(campo.slice(0, -1)) === Number(campo.at(-1))

const DIA_DO_FATOR_1000 = '2000-07-03'
const DIAS_DO_CICLO = 9000

/** Depois de 9999 o fator volta a 1000: vale a volta mais próxima de hoje. */
function diaDoFator(fator: number, hoje: Dia): Dia | null {
  // Factor zero means the slip carries no due date.
  if (!fator) return null
  const naPrimeiraVolta = somarDias(DIA_DO_FATOR_1000, fator - 1000)
  // Seen from 2025-02-22, factor 1000 starts at 2000-07-03, 9000 days earlier, so it gets one turn
  // and lands on 2025-02-22. Factors below 1000 are outside the cycle and never turn.
  const voltas = fator < 1000 ? 0 : Math.round((diasEntre(naPrimeiraVolta, hoje) ?? 0) / DIAS_DO_CICLO)
  return somarDias(naPrimeiraVolta, Math.max(0, voltas) * DIAS_DO_CICLO)
}

function lerBoletoDeCobranca(linha: string, hoje: Dia): LeituraDoBoleto {
  const campos = [linha.slice(0, 10), linha.slice(10, 21), linha.slice(21, 32)]
  if (!campos.every(campo => confere(campo, modulo10))) return falha(DIGITO_ERRADO)
  const bancoCodigo = linha.slice(0, 3)
  return {
    ok: true,
    tipo: 'cobranca',
    bancoCodigo,
    bancoNome: nomeDoBanco(bancoCodigo),
    vencimentoISO: diaDoFator(Number(linha.slice(33, 37)), hoje),
    valorCentavos: Number(linha.slice(37)) || null,
  }
}

/** O terceiro dígito diz como se confere a guia, e se o número dela é dinheiro ou só uma referência. */
const INDICADORES: Record<string, { modulo: typeof modulo10; emReais: boolean }> = {
  6: { modulo: modulo10, emReais: true },
  7: { modulo: modulo10, emReais: false },
  8: { modulo: modulo11, emReais: true },
  9: { modulo: modulo11, emReais: false },
}

function lerGuiaDeArrecadacao(linha: string): LeituraDoBoleto {
  const indicador = INDICADORES[linha[2]!]
  if (!indicador)
    return falha('conta de arrecadação com indicador de valor desconhecido — confira se a linha foi copiada inteira.')
  const blocos = [0, 12, 24, 36].map(inicio => linha.slice(inicio, inicio + 12))
  if (!blocos.every(bloco => confere(bloco, indicador.modulo))) return falha(DIGITO_ERRADO)
  // The check digits sit between the barcode digits and must go before slicing, or the amount at
  // positions 4 to 14 would be shifted.
  const codigoDeBarras = blocos.map(bloco => bloco.slice(0, 11)).join('')
  // A reference number must not pass for money, so it yields null, as does an amount of zero.
  const valorCentavos = (indicador.emReais && Number(codigoDeBarras.slice(4, 15))) || null
  return { ok: true, tipo: 'arrecadacao', bancoCodigo: null, bancoNome: null, vencimentoISO: null, valorCentavos }
}

export function lerLinhaDigitavel(texto: string, hoje: Dia = diaDeHoje()): LeituraDoBoleto {
  const linha = soDigitos(texto)
  const n = linha.length
  if (!n) return falha('não veio nenhum número — cole a linha digitável do boleto.')
  if (n === 47) return lerBoletoDeCobranca(linha, hoje)
  if (n !== 48)
    return falha(
      `a linha tem ${n} dígito${n === 1 ? '' : 's'} — confira se copiou inteira (boleto de cobrança tem 47; conta de consumo/tributo tem 48).`,
    )
  return linha.startsWith('8')
    ? lerGuiaDeArrecadacao(linha)
    : falha('a linha tem 48 dígitos mas não começa com 8 — não é uma guia de arrecadação. Confira se copiou inteira.')
}
