export interface PendenciaOffline {
  id: string
  /** Por onde a pessoa reconhece o registro: "Checklist "Ronda noturna"". */
  rotulo: string
  desdeMs: number
  /** O que o servidor disse ao recusar; enquanto não há, o registro espera. */
  motivo?: string
}

let lista: readonly PendenciaOffline[] = []
let ultimoId = 0
const ouvintes = new Set<() => void>()

function trocar(nova: readonly PendenciaOffline[]): void {
  lista = nova
  for (const avisar of [...ouvintes]) avisar()
}

/** A mesma lista até alguma coisa mudar nela. */
export const pendenciasAtuais = (): readonly PendenciaOffline[] => lista

export function ouvirPendencias(aoMudar: () => void): () => void {
  ouvintes.add(aoMudar)
  return () => void ouvintes.delete(aoMudar)
}

export function registrarPendencia(rotulo: string): string {
  const id = `pendencia-${++ultimoId}`
  trocar([...lista, { id, rotulo, desdeMs: Date.now() }])
  return id
}

const retirar = (id: string): void => trocar(lista.filter(p => p.id !== id))

/** O registro chegou ao servidor. */
export const concluirPendencia = retirar

export const recusarPendencia = (id: string, motivo: string): void =>
  trocar(lista.map(p => (p.id === id ? { ...p, motivo } : p)))

/** A pessoa leu a recusa. */
export const dispensarPendencia = retirar

const avisoDoErro = new WeakMap<object, string>()

/** A recusa que chegou tarde, contada por quem só conhece a gravação. Devolve o id do aviso. */
export function avisarRecusa(erro: Error, rotulo: string): string {
  const id = registrarPendencia(rotulo)
  avisoDoErro.set(erro, id)
  recusarPendencia(id, erro.message)
  return id
}

/** Quem gravou conta a recusa com as suas palavras, ou vai tentar de outro jeito: o aviso geral sai. */
export function assumirRecusa(erro: unknown): void {
  if (!(erro instanceof Error)) return
  const id = avisoDoErro.get(erro)
  if (id) retirar(id)
  else assumirRecusa(erro.cause)
}

export const pendenciasRecusadas = (todas: readonly PendenciaOffline[]): PendenciaOffline[] =>
  todas.filter(p => p.motivo !== undefined)

export const pendenciasEsperando = (todas: readonly PendenciaOffline[]): PendenciaOffline[] =>
  todas.filter(p => p.motivo === undefined)
