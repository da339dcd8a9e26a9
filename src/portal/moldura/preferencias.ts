export interface PreferenciasDoPortal {
  letraMaior: boolean
  maisContraste: boolean
  esconderValores: boolean
}

const CHAVE = 'portal:leitura'
const PADRAO: PreferenciasDoPortal = { letraMaior: false, maisContraste: false, esconderValores: false }

function guardadas(): Partial<Record<keyof PreferenciasDoPortal, unknown>> {
  try {
    return JSON.parse(localStorage.getItem(CHAVE) ?? '{}') ?? {}
  } catch {
    return {}
  }
}

/** Num aparelho de todos, os valores começam escondidos, diga o que disser quem o usou antes. */
export function lerPreferencias(compartilhado: boolean): PreferenciasDoPortal {
  const { letraMaior, maisContraste, esconderValores } = { ...PADRAO, ...guardadas() }
  return {
    letraMaior: letraMaior === true,
    maisContraste: maisContraste === true,
    esconderValores: compartilhado || esconderValores === true,
  }
}

export function guardarPreferencias(preferencias: PreferenciasDoPortal): void {
  try {
    localStorage.setItem(CHAVE, JSON.stringify(preferencias))
  } catch {
    // Sem onde guardar, valem até fechar o portal.
  }
}
