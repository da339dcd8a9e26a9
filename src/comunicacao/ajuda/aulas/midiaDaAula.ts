import type { Aula, MidiaDaAula } from '../tipos'

/** A pasta da aula num endereço dela: "/aulas/ferias/?empresa=alfa#pedir-2" → "ferias". */
export const chaveDoEndereco = (endereco: string): string => /^\/aulas\/([^/?#]+)/.exec(endereco)?.[1] ?? ''

/** A voz do aparelho lê umas quinze letras por segundo, e entre dois passos há uma pausa. */
const LETRAS_POR_SEGUNDO = 15
const PAUSA_S = 1
const segundosDe = (passos: readonly string[]) =>
  passos.reduce((soma, texto) => soma + texto.length / LETRAS_POR_SEGUNDO + PAUSA_S, 0)

export function midiaDaAula({ endereco, partes }: Aula): MidiaDaAula {
  const pasta = chaveDoEndereco(endereco)
  return {
    pasta,
    capa: `/aulas/${pasta}/capa.webp`,
    partes: partes.map(({ chave, passos }) => ({
      chave,
      passos: passos.length,
      segundos: Math.round(segundosDe(passos)),
    })),
  }
}
