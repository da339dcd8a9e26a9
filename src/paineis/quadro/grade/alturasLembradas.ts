import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'

const CHAVE = 'tarvo.alturasDosCartoes'

/** Zero: da última vez não teve o que dizer. */
export type AlturasLembradas = Readonly<Record<string, number>>

/** A altura que cada cartão teve neste aparelho: enquanto espera guarda-se-lhe esse lugar, e os outros não saltam quando ele chega. */
export function lerAlturas(): AlturasLembradas {
  try {
    return Object(JSON.parse(lerDoAparelho(CHAVE) ?? '{}'))
  } catch {
    return {}
  }
}

export function lembrarAlturas(antes: AlturasLembradas, agora: AlturasLembradas): void {
  if (Object.entries(agora).some(([id, altura]) => antes[id] !== altura))
    guardarNoAparelho(CHAVE, JSON.stringify({ ...antes, ...agora }))
}
