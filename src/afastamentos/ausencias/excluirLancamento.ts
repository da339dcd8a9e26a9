/*
 * Deletes a whole absence period once the person has given a reason and, where the month calls for
 * it, confirmed. No write happens before both answers. The days go first, in one batch, and the
 * health record follows.
 */
import { diaBr } from '@/data/calendario/textos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { apagarEmLote } from '@/data/gravacao/lote'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { avisoDeQuemAindaCobre } from '@/escalas/agenda/cobrir/quemAindaCobre'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import type { QuemPaga } from '@/escalas/mesFechado/mesFechado'
import type { PeriodoDeAusencia } from './agruparAusencias'
import { gravarSaudeDaAusencia } from './saudeDaAusencia'

/** Pergunta o porquê e apaga todos os dias. Falso quando a pessoa desistiu. */
export async function excluirLancamento(
  { grupoId, itens, rotulo, de }: PeriodoDeAusencia,
  quemPaga: QuemPaga,
  temSaude: boolean,
): Promise<boolean> {
  // An item may span several days through dataFim. The sort matters because the first and last
  // entries become the range of the warning; ISO dates sort correctly as text.
  const dias = itens.flatMap(({ data, dataFim }) => datasDoPeriodo(data, dataFim)).sort()
  const aviso = await avisoDeQuemAindaCobre(itens[0]!.funcionarioId, { de: dias[0] ?? de, ate: dias.at(-1) ?? de })
  const porque = await pedirTexto({
    titulo: 'Excluir esta ausência?',
    tom: 'perigo',
    mensagem: 'Os dias voltam a seguir o ponto. Um afastamento pelo INSS lançado junto se cancela na Escala zerada.',
    detalhes: [{ rotulo, valor: diaBr(de) }],
    ...(aviso && { aviso }),
    rotulo: 'Por que excluir?',
    minimo: 5,
    maximo: 200,
    confirmar: 'Excluir',
  })
  // Without a reason the second question is not even asked.
  if (!porque || !(await confirmarSeMesFechado(dias, quemPaga, pedirConfirmacao))) return false
  await apagarEmLote(
    AUSENCIAS,
    itens.map(({ id }) => id),
    porque,
  )
  // Runs after the deletion, so if that fails the health record stays as it was.
  if (temSaude) await gravarSaudeDaAusencia({ grupoId, funcionarioId: itens[0]!.funcionarioId })
  return true
}
