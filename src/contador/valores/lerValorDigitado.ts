/*
 * Turns what a person typed into the form in which its unit is stored, or into a message saying
 * what to type instead. `lerValorDigitado` trims the text, deals with the cases common to the
 * units, then hands it to the reader that `LEITORES` holds for that unit. Readers check the shape
 * first and convert afterwards, and bad input comes back as `ok: false` rather than as an
 * exception.
 */
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { decimal4, lerDecimalComCasas } from '@/data/texto/numeros'

export type ValorLido = { ok: true; valor: unknown } | { ok: false; erro: string }

const MAIOR_TEXTO = 200

const aceitar = (valor: unknown): ValorLido => ({ ok: true, valor })
const recusar = (erro: string): ValorLido => ({ ok: false, erro })

function percentual(digitado: string): ValorLido {
  const texto = digitado.replace(/\s*%$/, '')
  // "1.500" could mean one and a half or fifteen hundred, so it is refused instead of guessed;
  // "1.5" doesn't match and goes on to `decimal4`.
  if (/^\d{1,3}\.\d{3}$/.test(texto)) return recusar('Use a vírgula para as casas decimais (ex.: 1,5).')
  const valor = decimal4(texto)
  return valor === null ? recusar('Percentual com até 4 casas depois da vírgula (ex.: 4,65).') : aceitar(valor)
}

/**
 * Callers have already matched the shape and the number of places, so a failure here is reported
 * as a number too large.
 */
function comCasas(texto: string, casas: number, grandeDemais: string): ValorLido {
  const lido = lerDecimalComCasas(texto, casas)
  return lido.ok ? lido : recusar(grandeDemais)
}

function centavos(texto: string): ValorLido {
  // Dots count only as complete thousands groups: "1.234,56" and "1234,56" pass, "1.23" doesn't.
  // The dots are then dropped and the comma is left for the decimal parser.
  const numero = /^(?:R\$\s*)?((?:\d{1,3}(?:\.\d{3})+|\d+)(?:,\d{1,2})?)$/.exec(texto)?.[1]
  return numero
    ? comCasas(numero.replaceAll('.', ''), 2, 'Valor grande demais.')
    : recusar('Valor em reais, ex.: 1.234,56.')
}

const multiplicador = (texto: string): ValorLido =>
  /^\d+([.,]\d{1,6})?$/.test(texto)
    ? comCasas(texto, 6, 'Número grande demais.')
    : recusar('Número com até 6 casas (ex.: 1,2345).')

function fracao(texto: string): ValorLido {
  // Without a match the list is empty and `denominador` is undefined; "1/0" gives zero. Both are
  // falsy, so one test refuses them, while "1/12" gives 1 and 12.
  const [, numerador, denominador] = (/^(\d{1,4})\s*\/\s*(\d{1,4})$/.exec(texto) ?? []).map(Number)
  return denominador ? aceitar({ numerador, denominador }) : recusar('Fração como 1/12 (numerador / denominador).')
}

const inteiro = (texto: string): ValorLido =>
  /^\d{1,5}$/.test(texto) ? aceitar(Number(texto)) : recusar('Número inteiro.')

function diaDoMes(texto: string): ValorLido {
  const lido = inteiro(texto)
  return lido.ok && (Number(texto) < 1 || Number(texto) > 31) ? recusar('Dia do mês de 1 a 31.') : lido
}

function data(texto: string): ValorLido {
  // "31/12/2026" becomes "2026-12-31"; text in another shape passes unchanged, so a date already
  // in ISO form is accepted too.
  const dia = texto.replace(/^(\d{2})\/(\d{2})\/(\d{4})$/, '$3-$2-$1')
  return ehDiaIso(dia) ? aceitar(dia) : recusar('Data que existe no calendário, como 31/12/2026.')
}

function competencia(texto: string): ValorLido {
  const mes = texto.replace(/^(\d{2})\/(\d{4})$/, '$2-$1')
  return ehMes(mes) ? aceitar(mes) : recusar('Mês/ano, como 12/2026.')
}

/**
 * In a Map, a unit named like a built-in object property, such as "constructor", finds no reader;
 * a plain object would return the inherited function.
 */
const LEITORES = new Map(
  Object.entries({
    percentual,
    pontos_percentuais: percentual,
    centavos,
    multiplicador,
    fracao,
    dias_corridos: inteiro,
    dias_uteis: inteiro,
    quantidade: inteiro,
    dia_do_mes: diaDoMes,
    codigo: aceitar,
    texto: aceitar,
    data,
    competencia,
  }),
)

/** Do que se digitou para a forma em que a unidade se guarda. A faixa da informação se confere à parte. */
export function lerValorDigitado(digitado: unknown, unidade: string): ValorLido {
  const texto = typeof digitado === 'string' ? digitado.trim() : ''
  if (texto.length > MAIOR_TEXTO) return recusar(`Até ${MAIOR_TEXTO} caracteres.`)
  // Comes before the empty check so that a blank answer, or one that isn't a string, gets the
  // yes-or-no message.
  if (unidade === 'booleano')
    return /^(sim|n[aã]o)$/i.test(texto) ? aceitar(texto.toLowerCase() === 'sim') : recusar('Escolha sim ou não.')
  if (!texto) return recusar('Preencha o valor.')
  if (/^[-−–]/.test(texto)) return recusar('Valor negativo não vale para esta informação.')
  return LEITORES.get(unidade)?.(texto) ?? recusar('Esta informação é uma tabela — edite pela tela própria dela.')
}
