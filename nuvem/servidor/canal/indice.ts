/*
 * Files each listener under its collection and, where a filter allows it, under the exact values
 * it demands of one field; a change is then looked up by the values its document had before and
 * after. The result may include listeners the change does not concern, since the remaining filters
 * are not tested here. Both incluir and tirar work out the place from the query, so it must not
 * change while the listener is indexed.
 */
import { CAMPO_ID, type ConsultaCrua, temPartes, valorNoCampo } from '../../comum/consulta'
import type { Mudanca } from '../armazem/porta'

export interface Indexavel {
  readonly consulta: ConsultaCrua
}

interface Colecao<E> {
  /** Campo → valor → as escutas que só aceitam esse valor. */
  porIgualdade: Map<string, Map<string, Set<E>>>
  /**
   * Listeners with no usable equality: candidates for every change in the collection.
   */
  abertas: Set<E>
}

/**
 * JSON keeps types apart: the number 1 becomes 1 and the text '1' becomes "1", so they do not
 * share an entry.
 */
const chave = (v: unknown): string => JSON.stringify(v)

/** Os valores que a consulta aceita num campo só; prefere o id, que separa mais. */
function igualdade({ filtros }: ConsultaCrua): { campo: string; valores: unknown[] } | null {
  // A filter status in ['a', 'b'] yields the field status with two values. One value for which
  // temPartes holds rules out the whole filter, because candidatas does not look such values up.
  const candidatos = filtros.flatMap(([campo, operador, valor]) => {
    const valores = operador === '==' ? [valor] : operador === 'in' ? (valor as unknown[]) : null
    return valores && !valores.some(temPartes) ? [{ campo, valores }] : []
  })
  return candidatos.find(c => c.campo === CAMPO_ID) ?? candidatos[0] ?? null
}

/** Acha as escutas que uma mudança pode tocar sem passar pelas outras do ambiente. */
export class IndiceDeEscutas<E extends Indexavel> {
  private readonly colecoes = new Map<string, Colecao<E>>()

  incluir(escuta: E): void {
    let colecao = this.colecoes.get(escuta.consulta.colecao)
    if (!colecao) {
      colecao = { porIgualdade: new Map(), abertas: new Set() }
      this.colecoes.set(escuta.consulta.colecao, colecao)
    }
    const por = igualdade(escuta.consulta)
    if (!por) {
      colecao.abertas.add(escuta)
      return
    }
    let valores = colecao.porIgualdade.get(por.campo)
    if (!valores) {
      valores = new Map()
      colecao.porIgualdade.set(por.campo, valores)
    }
    // The listener goes under each accepted value, and the Set absorbs repeats. An empty 'in' list
    // files it under none, so no change finds it.
    for (const valor of por.valores) {
      const escutas = valores.get(chave(valor))
      if (escutas) escutas.add(escuta)
      else valores.set(chave(valor), new Set([escuta]))
    }
  }

  tirar(escuta: E): void {
    const nome = escuta.consulta.colecao
    const colecao = this.colecoes.get(nome)
    if (!colecao) return
    const por = igualdade(escuta.consulta)
    if (!por) colecao.abertas.delete(escuta)
    else {
      const valores = colecao.porIgualdade.get(por.campo)
      for (const valor of por.valores) {
        const escutas = valores?.get(chave(valor))
        escutas?.delete(escuta)
        // Emptied levels are removed from the inside out, so values no longer listened to do not
        // pile up.
        if (escutas?.size === 0) valores?.delete(chave(valor))
      }
      if (valores?.size === 0) colecao.porIgualdade.delete(por.campo)
    }
    if (!colecao.abertas.size && !colecao.porIgualdade.size) this.colecoes.delete(nome)
  }

  /** Um conjunto novo: quem percorre pode tirar escutas no caminho. */
  candidatas(colecao: string, { id, antes, depois }: Mudanca): Set<E> {
    const achada = this.colecoes.get(colecao)
    if (!achada) return new Set()
    const achadas = new Set(achada.abertas)
    // Both states count: when status goes from 'a' to 'b', listeners of 'a' must learn that the
    // document left and those of 'b' that it came in.
    for (const [campo, valores] of achada.porIgualdade)
      for (const dados of [antes, depois]) {
        if (!dados) continue
        const valor = valorNoCampo({ id, dados }, campo)
        if (!temPartes(valor)) for (const escuta of valores.get(chave(valor)) ?? []) achadas.add(escuta)
      }
    return achadas
  }
}
