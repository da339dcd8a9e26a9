import { centavosDoTexto } from '@/data/calendario/textos'
import type { Lotacao } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'
import { semOsTextos } from './formulario'
import type { FichaAberta } from './tipos'

/**
 * A pessoa como está na tela, com o que ainda não foi salvo: é dela que saem as contas que a ficha mostra. Dos campos
 * digitados como texto, só o salário entra nelas.
 */
export function fichaComoEsta({ id, form, vale, guardada }: FichaAberta): Funcionario {
  const { esocial: _, ...campos } = semOsTextos(form)
  return { ...guardada, ...campos, id: id ?? '', salarioCentavos: centavosDoTexto(form.salario), valeTransporte: vale }
}

/** A escala como está na tela; nula para quem não tem posto nem jornada. */
export function escalaComoEsta({ id, lotacao }: FichaAberta): Lotacao | null {
  const { toleranciaAtrasoMin: _, minutosParaFalta: __, intervaloMin, ...campos } = lotacao
  if (!lotacao.postoId && !lotacao.horaEntrada) return null
  return { ...campos, id: '', funcionarioId: id ?? '', intervaloMin: intervaloMin ? Number(intervaloMin) : null }
}
