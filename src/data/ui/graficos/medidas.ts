const ESTREITAS = new Set('iIjlftr.,:;\'"!|()[] ')
const LARGAS = new Set('mwMW@%')

const parteDoCorpo = (letra: string): number => {
  if (ESTREITAS.has(letra)) return 0.33
  if (LARGAS.has(letra)) return 0.9
  return /\p{Lu}/u.test(letra) ? 0.7 : 0.58
}

/** Quantos pixels o texto deve ocupar nesse corpo de letra; erra para mais, para um rótulo nunca cobrir o outro. */
export const larguraDoTexto = (texto: string, tamanho: number): number =>
  Array.from(texto).reduce((soma, letra) => soma + parteDoCorpo(letra), 0) * tamanho

export interface Faixa {
  min: number
  max: number
}

/** Do menor ao maior valor, sempre com o zero dentro, e uma folga para os rótulos. */
export function faixaDosValores(valores: readonly number[], folga: number): Faixa {
  const [min, max] = valores.reduce(([menor, maior], v) => [Math.min(menor, v), Math.max(maior, v)], [0, 0])
  const topo = max === min ? min + 1 : max
  const sobra = (topo - min) * folga
  return { min: min < 0 ? min - sobra : min, max: topo + sobra }
}

const PARTES_DA_GRADE = [0, 1 / 3, 2 / 3, 1]

export const linhasDaGrade = ({ min, max }: Faixa): number[] => PARTES_DA_GRADE.map(parte => min + parte * (max - min))

export const CORPO_DO_EIXO = 11

/** Espaço à esquerda para o maior rótulo do eixo. */
export const margemDosRotulos = (rotulos: readonly string[]): number =>
  Math.min(96, Math.max(48, ...rotulos.map(rotulo => larguraDoTexto(rotulo, CORPO_DO_EIXO) + 10)))

export const ESPACO_DO_ROTULO = 44

/** Quais grupos levam rótulo: o último sempre, e os outros onde sobra espaço até ele. */
export function gruposComRotulo(quantos: number, vaga: number): number[] {
  const pulo = Math.max(1, Math.ceil(ESPACO_DO_ROTULO / vaga))
  return Array.from({ length: quantos }, (_, i) => i).filter(
    i => i === quantos - 1 || (i % pulo === 0 && (quantos - 1 - i) * vaga >= ESPACO_DO_ROTULO),
  )
}

const SO_UM_NUMERO = /^\D?\s?(?:R\$\s)?[\d.,]{7,}$/

/** O corpo em que ele cabe numa linha do `@container` em que está, quando a coluna não tem largura certa. */
export const corpoQueCabe = (valor: unknown, maior = '1.25rem'): string | undefined =>
  typeof valor === 'string' && SO_UM_NUMERO.test(valor)
    ? `min(${maior}, ${Math.floor(170 / valor.length)}cqi)`
    : undefined
