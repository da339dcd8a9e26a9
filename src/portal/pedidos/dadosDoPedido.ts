/*
 * Cleans, checks and displays the answers of a request. validarDadosDoPedido walks the type's
 * fields in order, cleans each answer, passes it to conferir and stops at the first error; what
 * passes is stored as strings, with hours already normalised. linhasDosDados makes the way back,
 * turning stored values into readable lines, and resumoDosDados joins those into one.
 * palavraAcusatoria stands apart and looks at the text of a reply.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { textoLimpo } from '@/cadastro/empresas/textoDeFora'
import { type Dia, ehDiaIso, ehMes, somarDias } from '@/data/calendario/dias'
import { competenciaPorExtenso, diaBr } from '@/data/calendario/textos'
import { palavras } from '@/data/texto/basico'
import { ehTipoDePedido, PEDIDOS_POR_TIPO } from './especies'
import { dispensaOTexto } from './papelNoPedido'
import type { CampoDoPedido, TipoDeCampoDoPedido, TipoDePedidoDoPortal } from './tipos'

/**
 * The default limit of textoDeVariasLinhas, which applies it to each line and again to the joined
 * text.
 */
export const MAXIMO_DO_TEXTO_DO_PEDIDO = 1500
export const MAXIMO_DA_LINHA = 200
const MINIMO_DO_TEXTO = 5
const DIAS_PARA_TRAS = 365
const MAXIMO_DE_HORARIOS = 8

/** Com as quebras de linha que a pessoa deu, e nada que não se veja. */
export const textoDeVariasLinhas = (valor: unknown, maximo = MAXIMO_DO_TEXTO_DO_PEDIDO): string =>
  typeof valor === 'string'
    ? valor
        .split(/\r\n?|\n/)
        .map(linha => textoLimpo(linha, maximo))
        .join('\n')
        .replace(/\n{3,}/g, '\n\n')
        .trim()
        .slice(0, maximo)
        .trimEnd()
    : ''

/** Como um material se chama nos pedidos: "almox_…" ou "bem_…". */
const ehIdDeMaterial = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^(almox|bem)_[\w-]{1,180}$/.test(valor)

/**
 * Limits for cleaning one-line answers. Types not listed here get 80 in validarDadosDoPedido, and
 * `texto` takes the multi-line path with its own limit.
 */
const MAXIMO_DO_TIPO: Partial<Record<TipoDeCampoDoPedido, number>> = { linha: MAXIMO_DA_LINHA, material: 200 }

/** "7h, 19h30" vira "07:00, 19:30"; nulo quando algum pedaço não é uma hora. */
export function normalizarHorarios(texto: string): string | null {
  // Whatever isn't a digit, `h` or colon separates the pieces, so commas, spaces and words such as
  // "e" all work between two times.
  const partes = texto
    .split(/[^\dhH:]+/)
    .map(parte => parte.toLowerCase())
    .filter(Boolean)
  if (!partes.length || partes.length > MAXIMO_DE_HORARIOS) return null
  const horas = partes.map(parte => {
    // Minutes are optional but need two digits: "7" and "7h" give 07:00, "19h30" gives 19:30,
    // while "7:5" doesn't match. A failed match leaves `hora` undefined, and the piece becomes
    // null.
    const [, hora, minutos = '00'] = /^(\d{1,2})(?:[:h](\d{2})?)?$/.exec(parte) ?? []
    return hora && Number(hora) <= 23 && Number(minutos) <= 59 ? `${hora.padStart(2, '0')}:${minutos}` : null
  })
  // One bad piece rejects the whole answer, so no time is lost silently.
  return horas.includes(null) ? null : horas.join(', ')
}

type Conferido = { valor: string } | { erro: string }

function conferirDia(valor: string, rotulo: string, hoje: Dia): Conferido {
  // The existence check comes first because the comparisons below are between strings, and these
  // follow the calendar only for well-formed ISO days.
  if (!ehDiaIso(valor)) return { erro: `"${rotulo}" não é uma data que existe.` }
  if (valor > hoje) return { erro: `"${rotulo}" não pode ser depois de hoje.` }
  // The limit day itself is accepted: with today at 2027-01-04, 2026-01-04 passes and 2026-01-03
  // doesn't.
  if (valor < somarDias(hoje, -DIAS_PARA_TRAS)) return { erro: `"${rotulo}" passou de um ano. Fale com o RH.` }
  return { valor }
}

/**
 * Expects a cleaned, non-empty value; the caller deals with blanks. Most types return the value as
 * it came, but `horas` returns its normalised form.
 */
function conferir({ tipo, rotulo, obrigatorio, opcoes }: CampoDoPedido, valor: string, hoje: Dia): Conferido {
  if (tipo === 'dia') return conferirDia(valor, rotulo, hoje)
  if (tipo === 'opcao')
    return opcoes?.some(({ id }) => id === valor) ? { valor } : { erro: `Escolha uma opção em "${rotulo}".` }
  if (tipo === 'mes') {
    if (!ehMes(valor)) return { erro: `Escolha o mês em "${rotulo}".` }
    // Compares months as "2027-01" strings. The current month is accepted, and there is no limit
    // on how old it may be.
    return valor > hoje.slice(0, 7) ? { erro: `"${rotulo}" não pode ser um mês que ainda não chegou.` } : { valor }
  }
  if (tipo === 'horas') {
    const horarios = normalizarHorarios(valor)
    return horarios ? { valor: horarios } : { erro: 'Escreva os horários assim: 07:00, 19:00.' }
  }
  if (tipo === 'material') return ehIdDeMaterial(valor) ? { valor } : { erro: 'Escolha o material da lista.' }
  // The minimum of five characters holds just for a required text; an optional "ok" passes.
  return tipo === 'texto' && obrigatorio && valor.length < MINIMO_DO_TEXTO
    ? { erro: `Conte um pouco mais em "${rotulo}".` }
    : { valor }
}

export type DadosConferidos = { ok: true; dados: Record<string, string> } | { ok: false; campo: string; erro: string }

/** As respostas limpas, ou o primeiro campo que não serve. O que o tipo não pergunta fica de fora. */
export function validarDadosDoPedido(
  tipo: TipoDePedidoDoPortal,
  recebidos: unknown,
  hoje: Dia,
  comArquivo = false,
): DadosConferidos {
  const respostas = comoMapa(recebidos)
  const { campos, umDe } = PEDIDOS_POR_TIPO[tipo]
  const dados: Record<string, string> = {}
  for (const campo of campos) {
    const { chave, rotulo } = campo
    // dispensaOTexto sees just the answers accepted so far. A field that may excuse the text must
    // therefore come before it in `campos`.
    const obrigatorio = campo.obrigatorio && !(campo.tipo === 'texto' && dispensaOTexto(dados, comArquivo))
    // Reads own keys only, so a field name can't pick up something inherited from the prototype. A
    // missing answer is treated as blank.
    const crua = Object.hasOwn(respostas, chave) ? respostas[chave] : ''
    const limpa =
      campo.tipo === 'texto' ? textoDeVariasLinhas(crua) : textoLimpo(crua, MAXIMO_DO_TIPO[campo.tipo] ?? 80)
    // A blank optional answer leaves no key in `dados`, instead of storing an empty string.
    if (!limpa) {
      if (obrigatorio) return { ok: false, campo: chave, erro: `Preencha "${rotulo}".` }
      continue
    }
    // Passes on the computed `obrigatorio`, so that an excused text isn't held to the minimum
    // length either.
    const conferido = conferir({ ...campo, obrigatorio }, limpa, hoje)
    if ('erro' in conferido) return { ok: false, campo: chave, erro: conferido.erro }
    dados[chave] = conferido.valor
  }
  // Runs after the loop, when all the alternatives have been read. The error points to the first
  // of them, `material` in the current types.
  if (umDe && !umDe.some(chave => dados[chave]))
    return { ok: false, campo: umDe[0]!, erro: 'Escolha o material da lista ou escreva qual é.' }
  return { ok: true, dados }
}

const valorEscrito = ({ tipo, opcoes }: CampoDoPedido, valor: string): string => {
  // An option that has since left the list is shown by its stored id.
  if (tipo === 'opcao') return opcoes?.find(({ id }) => id === valor)?.nome ?? valor
  if (tipo === 'dia') return diaBr(valor) || valor
  return tipo === 'mes' ? competenciaPorExtenso(valor) : valor
}

/** As respostas como se leem, na ordem das perguntas. O id de um material não diz nada a ninguém: `nomes` o traduz. */
export function linhasDosDados(
  tipo: unknown,
  dados: Readonly<Record<string, unknown>> | null | undefined,
  nomes: Readonly<Record<string, string>> = {},
): { rotulo: string; valor: string }[] {
  if (!ehTipoDePedido(tipo) || !dados) return []
  return PEDIDOS_POR_TIPO[tipo].campos.flatMap(campo => {
    const valor = dados[campo.chave]
    if (typeof valor !== 'string' || !valor) return []
    // `nomes` is consulted first. A material id without a name comes out raw here, and
    // resumoDosDados then drops it.
    return [{ rotulo: campo.rotulo, valor: nomes[valor] ?? valorEscrito(campo, valor) }]
  })
}

/** O pedido numa linha. */
export const resumoDosDados = (
  tipo: unknown,
  dados: Readonly<Record<string, unknown>> | null | undefined,
  nomes: Readonly<Record<string, string>> = {},
): string =>
  linhasDosDados(tipo, dados, nomes)
    .map(({ valor }) => valor.replace(/\s+/g, ' '))
    .filter(valor => !ehIdDeMaterial(valor))
    .join(' · ')
    .slice(0, 160)

/**
 * Compared with what `palavras` returns, so new entries must follow the same form, lower case and
 * without accents.
 */
const ACUSAM: ReadonlySet<string> = new Set(
  'mentira mentiras mentiu mentindo mentiroso mentirosa fraude fraudou fraudando golpe golpista roubou furtou ladrao ladra desonesto desonesta enganou enganando inventou vagabundo vagabunda preguicoso preguicosa'.split(
    ' ',
  ),
)

/** A primeira palavra de uma resposta que soa como acusação a quem pediu. */
export function palavraAcusatoria(texto: string): string | null {
  // Splits on letters and combining marks so that the word can be returned as it was written,
  // accents included, while the comparison uses its `palavras` form.
  const escritas = texto.match(/[\p{L}\p{M}]+/gu) ?? []
  return escritas.find(escrita => palavras(escrita).some(palavra => ACUSAM.has(palavra))) ?? null
}
