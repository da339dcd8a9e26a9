export interface Bloqueio {
  /** A trava, pelo id do catálogo. */
  id: string
  texto: string
}

export interface BloqueioLiberado extends Bloqueio {
  porNome: string
  motivo: string
  valeAte: string
}

/** O que a lei diz de uma mudança de escala. Com algum bloqueio, não se grava. */
export interface VeredictoDaLei {
  bloqueios: string[]
  bloqueiosDetalhados: Bloqueio[]
  avisos: string[]
  infos: string[]
  /** Só depois de aplicadas as liberações. */
  liberados?: BloqueioLiberado[]
}

interface Achados {
  bloqueios?: readonly Bloqueio[]
  avisos?: readonly string[]
  infos?: readonly string[]
}

export function montarVeredicto({ bloqueios = [], avisos = [], infos = [] }: Achados): VeredictoDaLei {
  const distintos = bloqueios.filter(({ texto }, i) => bloqueios.findIndex(outro => outro.texto === texto) === i)
  return {
    bloqueios: distintos.map(({ texto }) => texto),
    bloqueiosDetalhados: distintos,
    avisos: [...new Set(avisos)],
    infos: [...new Set(infos)],
  }
}

export const veredictoVazio = (): VeredictoDaLei => montarVeredicto({})

/** Junte antes de aplicar as liberações. */
export const juntarConferencias = (...veredictos: readonly VeredictoDaLei[]): VeredictoDaLei =>
  montarVeredicto({
    bloqueios: veredictos.flatMap(({ bloqueiosDetalhados }) => bloqueiosDetalhados),
    avisos: veredictos.flatMap(({ avisos }) => avisos),
    infos: veredictos.flatMap(({ infos }) => infos),
  })
