/*
 * Turns the dotted field paths of a history entry into a label, a section and a format, and gives
 * them a sort position. Both lookups try the exact path in `CAMPOS_DA_FICHA`, then its longest
 * listed prefix. A path with neither gets the section 'Outros' and sorts after the listed ones.
 */
import { CAMPOS_DA_FICHA, type RotuloDoCampo } from '../camposDaFicha'

const LUGARES: ReadonlyMap<string, number> = new Map([...CAMPOS_DA_FICHA.keys()].map((campo, i) => [campo, i]))

const NOMES_DOS_PEDACOS: Readonly<Record<string, string>> = {
  qtdHrsSem: 'horas por semana',
  dscJorn: 'descrição',
  fisica: 'física',
  reabilitado: 'reabilitado pelo INSS',
  cnpjAnterior: 'CNPJ anterior',
  matriculaAnterior: 'matrícula anterior',
  observacao: 'observação',
  diasDaSemana: 'dias da semana',
  presencialEm: 'dias presenciais',
  referencia: 'referência',
  informadoEm: 'informado em',
  informadoPor: 'informado por',
  diasMes: 'dias no mês',
  ate: 'até',
}

/**
 * `Object.hasOwn` keeps inherited names such as 'constructor' from being taken for entries.
 * Anything unlisted is split at its capitals: 'horaEntrada' gives 'hora entrada'.
 */
const porExtenso = (pedaco: string): string =>
  (Object.hasOwn(NOMES_DOS_PEDACOS, pedaco) && NOMES_DOS_PEDACOS[pedaco]) ||
  pedaco.replace(/([a-z0-9])([A-Z])/g, '$1 $2').toLowerCase()

/** O campo listado mais comprido de que este faz parte. */
function prefixoListado(campo: string): string | undefined {
  const pedacos = campo.split('.')
  // Goes from long to short and leaves out the whole path: 'a.b.c' tries 'a.b', then 'a'.
  for (let n = pedacos.length - 1; n > 0; n--) {
    const prefixo = pedacos.slice(0, n).join('.')
    if (CAMPOS_DA_FICHA.has(prefixo)) return prefixo
  }
}

export function rotuloDoCampoDaFicha(campo: string): RotuloDoCampo {
  const listado = CAMPOS_DA_FICHA.get(campo)
  if (listado) return listado
  const prefixo = prefixoListado(campo)
  if (prefixo === undefined)
    return { rotulo: porExtenso(campo.split('.').at(-1) ?? campo), secao: 'Outros', formato: 'texto' }
  const { rotulo, secao, formato, pedacosInternos, dominio } = CAMPOS_DA_FICHA.get(prefixo)!
  // The extra 1 skips the dot: with prefix 'a', 'a.b.c' leaves ['b', 'c'].
  const resto = campo.slice(prefixo.length + 1).split('.')
  return {
    rotulo: [rotulo, resto.map(porExtenso).join(' · ')].join(' · '),
    secao,
    formato: pedacosInternos ? 'oculto' : formato === 'oculto' ? 'texto' : formato,
    ...(dominio && { dominio }),
  }
}

/** Onde o campo entra na lista: pela seção, e nela pela ordem da ficha. */
export const lugarDoCampo = (campo: string): number =>
  LUGARES.get(campo) ?? LUGARES.get(prefixoListado(campo) ?? '') ?? LUGARES.size
