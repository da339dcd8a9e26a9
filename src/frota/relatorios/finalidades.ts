/*
 * Works out what each use of a car was for and puts it into words. It combines the purpose stated
 * at the retirada with the stops actually reached on routes tied to that same retirada. Names come
 * from the statement first, then from the registers, then from a generic word, so a missing
 * register entry still leaves a trace.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import type { TipoDeFinalidade, UsoDoVeiculo } from '../tipos'

/** A rota de visitas feita com o carro: só o que aqui se lê dela. */
export interface RotaComOCarro {
  retiradaId?: string | null
  rotaNome?: string | null
  visitas?: readonly { postoId: string; chegadaEm?: string | null }[]
}

interface PostoDaRota {
  nome?: string
  clienteId?: string | null
}

export interface ParaQueSeUsou {
  finalidade: TipoDeFinalidade | null
  postos: string[]
  clientes: string[]
  setor: string
  rotas: string[]
  escolta: string
}

interface Cadastros {
  rotas: readonly RotaComOCarro[]
  postos: ReadonlyMap<string, PostoDaRota>
  nomeDoCliente: (id: string) => string | undefined
}

/**
 * Fallback words merge too: three visited stops without a name show as a single "Posto".
 */
const semRepetir = (nomes: readonly (string | undefined)[]): string[] => [
  ...new Set(nomes.filter((nome): nome is string => !!nome)),
]

/** Para que serviu cada uso, pelo id dele: o que se disse ao retirar e os postos visitados com o carro. */
export function finalidadesDosUsos(
  usos: readonly UsoDoVeiculo[],
  { rotas, postos, nomeDoCliente }: Cadastros,
): Map<string, ParaQueSeUsou> {
  const rotasDaRetirada = agruparPor(rotas, ({ retiradaId }) => retiradaId ?? '')
  // Without an id the result is empty, even if a name was given.
  const cliente = (id: string | null | undefined, dito = '') => (id ? dito || nomeDoCliente(id) || 'Cliente' : '')
  return new Map(
    usos.map(({ id, retirada }) => {
      const dita = retirada?.finalidade ?? null
      // A purpose of type posto without a postoId adds no stop or client, though its type is still
      // reported.
      const doPosto = dita?.tipo === 'posto' && dita.postoId ? dita : null
      const daEscolta = dita?.tipo === 'escolta' ? dita : null
      const feitas = retirada ? (rotasDaRetirada.get(retirada.id) ?? []) : []
      // A planned stop with no arrival time doesn't count as visited. One that is absent from the
      // map stays as undefined and gets the generic name below.
      const visitados = feitas.flatMap(({ visitas = [] }) =>
        visitas.filter(({ chegadaEm }) => chegadaEm).map(({ postoId }) => postos.get(postoId)),
      )
      const cadastrado = doPosto && postos.get(doPosto.postoId)
      return [
        id,
        {
          finalidade: dita?.tipo ?? null,
          postos: semRepetir([
            doPosto ? doPosto.postoNome || cadastrado?.nome || 'Posto' : '',
            ...visitados.map(posto => posto?.nome || 'Posto'),
          ]),
          clientes: semRepetir([
            doPosto ? cliente(doPosto.clienteId || cadastrado?.clienteId, doPosto.clienteNome) : '',
            cliente(daEscolta?.clienteId, daEscolta?.clienteNome),
            ...visitados.map(posto => cliente(posto?.clienteId)),
          ]),
          setor: dita?.tipo === 'setor' ? dita.texto : '',
          rotas: semRepetir(feitas.map(({ rotaNome }) => rotaNome ?? '')),
          escolta: daEscolta ? daEscolta.codigo || 'Escolta' : '',
        },
      ]
    }),
  )
}

/**
 * One name gives "Rota: A"; two give "Rotas: A, B"; none gives an empty text, which the caller
 * drops.
 */
const comPlural = (palavra: string, nomes: readonly string[]): string =>
  nomes.length > 0 ? `${palavra}${nomes.length > 1 ? 's' : ''}: ${nomes.join(', ')}` : ''

/**
 * A code starting with ESC gets the word "Escolta" in front. The generic "Escolta" doesn't match,
 * as the test is case-sensitive, so the word isn't doubled. The stops themselves are not part of
 * this text.
 */
export function textoDaFinalidade({ escolta, rotas, clientes, setor }: ParaQueSeUsou): string {
  return [
    escolta.startsWith('ESC') ? `Escolta ${escolta}` : escolta,
    comPlural('Rota', rotas),
    comPlural('Cliente', clientes),
    setor && `Setor: ${setor}`,
  ]
    .filter(Boolean)
    .join(' · ')
}
