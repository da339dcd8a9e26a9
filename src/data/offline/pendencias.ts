export interface PendenciaOffline {
  id: string
  /** Por onde a pessoa reconhece o registro: "Checklist "Ronda noturna"". */
  rotulo: string
  desdeMs: number
  /** O que o servidor disse ao recusar; enquanto não há, o registro espera. */
  motivo?: string
  /** O registro recusado, que continua neste aparelho até a pessoa dispensar o aviso. */
  guardada?: RecusaGuardada
}

export interface RecusaGuardada {
  esquecer: () => void
  /** Só o que nasceria: uma mudança antiga desfaria o que outros mudaram depois. */
  repetir?: () => void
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

/** Outra pessoa entra neste aparelho: o que a anterior deixou volta a aparecer quando ela voltar. */
export const esvaziarPendencias = (): void => trocar([])

const retirar = (id: string): void => trocar(lista.filter(p => p.id !== id))

/** O registro chegou ao servidor. */
export const concluirPendencia = retirar

export const recusarPendencia = (id: string, motivo: string): void =>
  trocar(lista.map(p => (p.id === id ? { ...p, motivo } : p)))

/** A pessoa leu a recusa. */
export function dispensarPendencia(id: string): void {
  const dispensada = lista.find(p => p.id === id)
  retirar(id)
  dispensada?.guardada?.esquecer()
}

/** O registro volta à fila como estava. */
export function repetirPendencia({ id, guardada }: Pick<PendenciaOffline, 'id' | 'guardada'>): void {
  retirar(id)
  guardada?.repetir?.()
}

const avisoDoErro = new WeakMap<object, string>()

/** A recusa que chegou tarde, contada por quem só conhece a gravação. Devolve o id do aviso. */
export function avisarRecusa(erro: Error, rotulo: string, guardada: RecusaGuardada): string {
  const id = registrarPendencia(rotulo)
  avisoDoErro.set(erro, id)
  trocar(lista.map(p => (p.id === id ? { ...p, motivo: erro.message, guardada } : p)))
  return id
}

function avisoGeral(erro: unknown): string | undefined {
  return erro instanceof Error ? (avisoDoErro.get(erro) ?? avisoGeral(erro.cause)) : undefined
}

/** Quem gravou conta a recusa com as suas palavras, ou vai tentar de outro jeito: o aviso geral sai. */
export function assumirRecusa(erro: unknown): void {
  const id = avisoGeral(erro)
  if (id) dispensarPendencia(id)
}

/** O aviso geral dá lugar ao de quem gravou, que diz melhor o que era. */
export function recusarComOErro(id: string, erro: unknown, motivo: string): void {
  const geral = avisoGeral(erro)
  const guardada = lista.find(p => p.id === geral)?.guardada
  trocar(lista.flatMap(p => (p.id === geral ? [] : p.id === id ? { ...p, motivo, ...(guardada && { guardada }) } : p)))
}

export const pendenciasRecusadas = (todas: readonly PendenciaOffline[]): PendenciaOffline[] =>
  todas.filter(p => p.motivo !== undefined)

export const pendenciasEsperando = (todas: readonly PendenciaOffline[]): PendenciaOffline[] =>
  todas.filter(p => p.motivo === undefined)
