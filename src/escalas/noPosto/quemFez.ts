import type { Procura } from '@nuvem/comum/acesso'
import { chegouTarde } from '@/data/offline/horaDoAparelho'
import { aparado } from '@/data/texto/basico'
import type { Ator } from '@/sessao/permissoes/ator'
import { ehContaDoPosto } from '@/sessao/permissoes/perfil'
import type { Turno } from '../tipos'

const MAXIMO_DO_NOME = 120

/**
 * Com que nome fica um registro: o da conta, diga a página o que disser. O telefone do posto é de todos, e ali vale o de quem
 * o tem na mão, com a ficha dele, ou vazia se não estava escalado.
 */
export function quemFez(quem: Ator, nome: unknown, funcionarioId: unknown) {
  if (ehContaDoPosto(quem.perfil))
    return { nome: aparado(nome, MAXIMO_DO_NOME), ficha: { funcionarioId: aparado(funcionarioId, 128) } }
  return { nome: quem.nome, ficha: funcionarioId === undefined ? {} : { funcionarioId: null } }
}

interface Dito {
  nome: unknown
  funcionarioId: unknown
  em: unknown
}

/** No telefone do posto diz-se sempre quem é, e a ficha é a de quem tem turno lá. O turno de um registro tardio pode já não existir. */
export function disseQuemE(quem: Ator, { nome, funcionarioId, em }: Dito, procurar: Procura = () => []): boolean {
  if (!ehContaDoPosto(quem.perfil)) return true
  if (!nome) return false
  if (!funcionarioId || chegouTarde(em, Date.now())) return true
  return procurar<Turno>('turnos', [
    ['funcionarioId', '==', funcionarioId],
    ['postoId', '==', quem.perfil!.postoId],
  ]).some(({ funcionarioNome }) => aparado(funcionarioNome, MAXIMO_DO_NOME) === nome)
}
