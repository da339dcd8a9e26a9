import { ErroDaNuvem } from './erros'

/**
 * Um instante do servidor, com a precisão de milissegundos que o banco guarda. Tem o mesmo campo `$i` da forma crua:
 * consultas e escritas avaliam dados já decodificados sem os codificar de novo.
 */
export class Instante {
  private constructor(readonly $i: number) {}
  static deMillis(ms: number): Instante {
    if (!Number.isSafeInteger(ms)) throw new ErroDaNuvem('invalid-argument', 'Instante inválido.')
    return new Instante(ms)
  }
  static deData = (data: Date): Instante => Instante.deMillis(data.getTime())
  static agora = (): Instante => new Instante(Date.now())
  get seconds(): number {
    return Math.floor(this.$i / 1000)
  }
  get nanoseconds(): number {
    return (this.$i - this.seconds * 1000) * 1_000_000
  }
  toMillis(): number {
    return this.$i
  }
  toDate(): Date {
    return new Date(this.$i)
  }
  /** A forma guardada e transmitida; `decodificar` faz o caminho de volta. */
  toJSON(): { $i: number } {
    return { $i: this.$i }
  }
}

export type Valor = null | boolean | number | string | Instante | Valor[] | { [campo: string]: Valor }
export type Dados = Record<string, Valor>
/** Os mesmos dados como viajam e são guardados: os instantes estão na forma `{ $i }`. */
export type DadosCrus = Record<string, unknown>

/** Marcas de escrita: o servidor as troca pelo valor no momento da gravação. */
export type Marca =
  | { $m: 'hora' }
  | { $m: 'apagar' }
  | { $m: 'unir'; v: unknown[] }
  | { $m: 'tirar'; v: unknown[] }
  | { $m: 'somar'; v: number }
  | { $m: 'trocar'; de: unknown; v: unknown }

export class MarcaDeEscrita {
  constructor(readonly marca: Marca) {}
  toJSON(): Marca {
    return this.marca
  }
}

export const somar = (n: number): MarcaDeEscrita => new MarcaDeEscrita({ $m: 'somar', v: n })

export const ehMapa = (v: unknown): v is Record<string, unknown> =>
  typeof v === 'object' && v !== null && !Array.isArray(v) && !(v instanceof Instante) && !(v instanceof MarcaDeEscrita)

/** Para ler o que veio de fora, ou ficou guardado noutra forma: o que não é um mapa, ou uma lista, não tem nada dentro. */
export const comoMapa = (v: unknown): Record<string, unknown> => (ehMapa(v) ? v : {})
export const comoLista = <T = unknown>(v: unknown): T[] => (Array.isArray(v) ? v : [])

/** Sem o que não diz nada: o formulário que abre um campo ausente como texto ou lista vazia não o mudou. */
export function soOQueDiz(valor: unknown): unknown {
  if (Array.isArray(valor)) return valor.length ? valor.map(soOQueDiz) : null
  if (!ehMapa(valor)) return valor === '' ? null : valor
  const ditos = Object.entries(valor).flatMap(([campo, dentro]) => {
    const dito = soOQueDiz(dentro) ?? null
    return dito === null ? [] : [[campo, dito]]
  })
  return ditos.length ? Object.fromEntries(ditos) : null
}

const ehInstanteCru = (v: Record<string, unknown>): v is { $i: number } => typeof v.$i === 'number'
export const ehMarcaCrua = (v: unknown): v is Marca => ehMapa(v) && typeof v.$m === 'string'

function decodificarDentro(onde: Record<string | number, unknown> | unknown[], chave: string | number): void {
  const dentro = onde as Record<string | number, unknown>
  const valor = dentro[chave]
  if (typeof valor !== 'object') return
  const pronto = decodificar(valor)
  if (pronto !== valor) dentro[chave] = pronto
}

/** Troca os instantes crus por `Instante`, no próprio objeto: uma lista de milhares não paga uma cópia. */
export function decodificar<T = Valor>(v: unknown): T {
  if (typeof v !== 'object' || v === null || v instanceof Instante) return v as T
  if (Array.isArray(v)) {
    for (let i = 0; i < v.length; i++) decodificarDentro(v, i)
    return v as T
  }
  if (ArrayBuffer.isView(v)) return v as T
  const mapa = v as Record<string, unknown>
  if (ehInstanteCru(mapa)) return Instante.deMillis(mapa.$i) as T
  for (const campo in mapa) decodificarDentro(mapa, campo)
  return mapa as T
}

/** A forma crua de um valor da página: datas viram instantes, campos sem valor são recusados. */
export function codificar(v: unknown, onde = ''): unknown {
  if (v === null || typeof v === 'string' || typeof v === 'boolean') return v
  if (typeof v === 'number') {
    if (Number.isFinite(v)) return v
    throw new ErroDaNuvem('invalid-argument', `O campo "${onde}" não é um número que se possa guardar.`)
  }
  if (v instanceof Date) return Instante.deData(v).toJSON()
  if (v instanceof Instante || v instanceof MarcaDeEscrita) return v.toJSON()
  if (Array.isArray(v)) return v.map((item, i) => codificar(item, `${onde}[${i}]`))
  if (typeof v === 'object') {
    const cru: Record<string, unknown> = {}
    for (const [campo, valor] of Object.entries(v)) {
      if (!campoValido(campo)) throw new ErroDaNuvem('invalid-argument', `O nome de campo "${campo}" não é aceito.`)
      cru[campo] = codificar(valor, onde ? `${onde}.${campo}` : campo)
    }
    return cru
  }
  throw new ErroDaNuvem('invalid-argument', `O campo "${onde}" ficou sem valor e não pode ser gravado.`)
}

const CAMPOS_PROIBIDOS = new Set(['__proto__', 'constructor', 'prototype'])
export const PROFUNDIDADE_MAXIMA = 20
export const TAMANHO_MAXIMO_DO_DOCUMENTO = 1_048_576

const MAIOR_NOME = 1_500

const campoValido = (campo: string): boolean =>
  campo !== '' && campo.length <= MAIOR_NOME && !campo.startsWith('$') && !CAMPOS_PROIBIDOS.has(campo)

/** "mapa.campo": o servidor percorre-o em cada registro que toca. */
export function caminhoDeCampoValido(caminho: string): boolean {
  if (caminho.length > MAIOR_NOME) return false
  const partes = caminho.split('.')
  return partes.length <= PROFUNDIDADE_MAXIMA && partes.every(campoValido)
}

/**
 * Confere dados crus que chegaram de fora. Só instantes (e marcas, onde são aceitas) usam campos com "$";
 * qualquer outro nome que imite uma marca ou um protótipo é recusado.
 */
export function conferirDadosCrus(v: unknown, aceitaMarcas: boolean, profundidade = 0): void {
  if (profundidade > PROFUNDIDADE_MAXIMA) throw new ErroDaNuvem('invalid-argument', 'Dados com níveis demais.')
  if (Array.isArray(v)) {
    for (const item of v) conferirDadosCrus(item, false, profundidade + 1)
    return
  }
  if (typeof v === 'number' && !Number.isFinite(v)) throw new ErroDaNuvem('invalid-argument', 'Número inválido.')
  if (!ehMapa(v)) return
  const campos = Object.keys(v)
  if (campos.length === 1 && Number.isSafeInteger(v.$i)) return
  if (aceitaMarcas && ehMarcaCrua(v)) {
    conferirMarca(v)
    return
  }
  for (const campo of campos) {
    if (!campoValido(campo)) throw new ErroDaNuvem('invalid-argument', `O nome de campo "${campo}" não é aceito.`)
    conferirDadosCrus(v[campo], aceitaMarcas, profundidade + 1)
  }
}

const FORMAS_DAS_MARCAS: Readonly<Record<Marca['$m'], (v: unknown) => boolean>> = {
  hora: () => true,
  apagar: () => true,
  unir: Array.isArray,
  tirar: Array.isArray,
  somar: Number.isFinite,
  trocar: v => v !== undefined,
}

function conferirMarca({ $m, ...valores }: Marca): void {
  const { v } = valores as { v?: unknown }
  if (!Object.hasOwn(FORMAS_DAS_MARCAS, $m) || !FORMAS_DAS_MARCAS[$m](v))
    throw new ErroDaNuvem('invalid-argument', 'Marca de escrita desconhecida.')
  conferirDadosCrus(Object.values(valores), false)
}
