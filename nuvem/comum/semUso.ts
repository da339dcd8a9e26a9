import type { MudancaDeDocumento, Procura } from './acesso'
import type { Filtro } from './consulta'
import { recusa } from './erros'
import { naoApaga } from './mudanca'
import type { DadosCrus } from './valores'

/** Os registros de `colecao` que têm o id deste em `campo`, e passam nos `filtros`, precisam dele. */
export interface Uso {
  colecao: string
  campo: string
  filtros?: readonly Filtro[]
  /** Dos achados, os que ainda precisam dele; sem isto, todos. */
  precisa?: (registro: DadosCrus) => boolean
  /** O que lê quem o quis apagar: o que o segura, e o que fazer. */
  frase: string | ((quantos: number) => string)
}

/**
 * Numa regra de gravação, depois de se saber que a pessoa pode apagar: recusa, dizendo porquê, apagar o que ainda é usado. Tudo
 * o mais passa.
 */
export function semUso(mudanca: MudancaDeDocumento, procurar: Procura | undefined, usos: readonly Uso[]): true {
  if (naoApaga(mudanca)) return true
  // Pergunta-se tudo antes de responder: o servidor lê de uma vez o que faltou.
  const achados = usos.map(({ colecao, campo, filtros = [], precisa = () => true, frase }) => ({
    frase,
    quantos: procurar?.(colecao, [[campo, '==', mudanca.id], ...filtros]).filter(precisa).length ?? 0,
  }))
  const uso = achados.find(({ quantos }) => quantos > 0)
  if (uso) throw recusa(typeof uso.frase === 'string' ? uso.frase : uso.frase(uso.quantos))
  return true
}
