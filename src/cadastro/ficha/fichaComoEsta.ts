import { centavosDoTexto } from '@/data/calendario/textos'
import type { Lotacao } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'
import { semOsTextos } from './formulario'
import type { FichaAberta } from './tipos'

/** De quem ainda não foi gravado: sem um, as contas não ligam a pessoa à escala dela. */
const ID_DE_QUEM_E_NOVO = 'nova-ficha'

/**
 * A pessoa como está na tela, com o que ainda não foi salvo: é dela que saem as contas que a ficha mostra. Dos campos
 * digitados como texto, só o salário entra nelas.
 */
export function fichaComoEsta({ id, form, vale, guardada }: FichaAberta): Funcionario {
  const { esocial: _, ...campos } = semOsTextos(form)
  return {
    ...guardada,
    ...campos,
    id: id ?? ID_DE_QUEM_E_NOVO,
    salarioCentavos: centavosDoTexto(form.salario),
    valeTransporte: vale,
  }
}

/** Todas as lotações da pessoa, com a que está na tela como ela fica. */
export function lotacoesComoEstao({ id, lotacao, lotacaoGuardada, lotacoes }: FichaAberta): Lotacao[] {
  const { toleranciaAtrasoMin: _, minutosParaFalta: __, intervaloMin, ...campos } = lotacao
  const outras = lotacoes.filter(outra => outra.id !== lotacaoGuardada?.id)
  if (!lotacaoGuardada && !lotacao.postoId && !lotacao.horaEntrada) return outras
  const naTela = { ...campos, intervaloMin: intervaloMin ? Number(intervaloMin) : null }
  return [...outras, { id: '', funcionarioId: id ?? ID_DE_QUEM_E_NOVO, status: 'Ativo', ...lotacaoGuardada, ...naTela }]
}
