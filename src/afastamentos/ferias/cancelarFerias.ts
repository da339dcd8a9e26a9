/*
 * Cancels a vacation after the user confirms it. The warnings are collected first, since the
 * question shows them, then comes the question itself, then a second check for closed months, and
 * only then is the record updated. Saying no at either step returns false with nothing written.
 */
import { CANCELADA, datasDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { pluralizar } from '@/data/texto/basico'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { avisoDeQuemAindaCobre } from '@/escalas/agenda/cobrir/quemAindaCobre'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import type { Ferias } from '../tipos'
import { avisoDosValesJaPedidos } from './valesJaPedidos'

/** Pergunta e cancela. Falso quando a pessoa desistiu; uma falha sobe para quem chamou. */
export async function cancelarFerias(ferias: Ferias, ficha: Funcionario): Promise<boolean> {
  const { retornoISO, fimISO } = datasDasFerias(ferias.inicio, ferias.diasGozados)
  // The two lookups run together. If one fails, the promise rejects before the question opens, and
  // the vacation stays as it was.
  const avisos = await Promise.all([
    avisoDeQuemAindaCobre(ferias.funcionarioId, { de: ferias.inicio, ate: ferias.fim || fimISO }),
    avisoDosValesJaPedidos(ferias, ficha),
  ])
  const aviso = avisos.filter(Boolean).join(' ')
  const sim = await pedirConfirmacao({
    titulo: `Cancelar as férias de ${ficha.nome}?`,
    tom: 'perigo',
    mensagem: 'As férias passam a "Cancelada" e os dias voltam para a escala da pessoa.',
    detalhes: [
      { rotulo: 'Período', valor: `${diaBr(ferias.inicio)} a ${diaBr(ferias.fim || fimISO)}` },
      ...(ferias.diasGozados > 0 ? [{ rotulo: 'Dias', valor: pluralizar(ferias.diasGozados, 'dia', 'dias') }] : []),
      ...(retornoISO ? [{ rotulo: 'Retorno previsto', valor: diaBr(retornoISO) }] : []),
    ],
    ...(aviso && { aviso }),
    confirmar: 'Cancelar as férias',
    cancelar: 'Manter as férias',
  })
  // Only a vacation that started before today passes its dates to the closed month check; one
  // starting today passes an empty list. The check runs after a yes, so giving up on the first
  // question does not open a second one.
  const jaGozados = ferias.inicio < hoje() ? [ferias.inicio, ferias.fim || fimISO] : []
  if (!sim || !(await confirmarSeMesFechado(jaGozados, ficha, pedirConfirmacao))) return false
  // Changes the status and keeps the record. Code that adds up vacation days has to skip cancelled
  // ones, as feriasDeAntesDoSistema does.
  await updateItem('ferias', ferias.id, { status: CANCELADA })
  return true
}
