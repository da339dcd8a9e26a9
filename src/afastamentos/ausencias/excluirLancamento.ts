import { diaBr } from '@/data/calendario/textos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { apagarEmLote } from '@/data/gravacao/lote'
import { registrarAcaoNaTrilha } from '@/data/trilha/registrar'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { confirmarSeMesFechado } from '@/folha/fechamento/folhaFechadaConsulta'
import { type Ausencia, datasDoPeriodo } from '../ausenciasPorDia'
import type { PeriodoDeAusencia } from './agruparAusencias'
import { gravarSaudeDaAusencia } from './saudeDaAusencia'

interface Exclusao {
  grupoId: string
  /** Todos os dias do lançamento. */
  itens: readonly Ausencia[]
  empresaId: string | null | undefined
  temSaude: boolean
  porque: string
}

/** Falso quando a pessoa não quis mexer numa folha fechada. */
export async function apagarLancamento({ grupoId, itens, empresaId, temSaude, porque }: Exclusao): Promise<boolean> {
  const dias = itens.flatMap(({ data, dataFim }) => datasDoPeriodo(data, dataFim)).sort()
  if (!(await confirmarSeMesFechado(dias, empresaId, pedirConfirmacao))) return false
  const { funcionarioId, funcionarioNome: alvo } = itens[0]!
  await apagarEmLote(
    AUSENCIAS,
    itens.map(({ id }) => id),
  )
  const resumo = `Ausência de ${diaBr(dias[0])} a ${diaBr(dias.at(-1))} cancelada: ${porque}`
  registrarAcaoNaTrilha({ colecao: AUSENCIAS, docId: grupoId, alvo, resumo })
  if (temSaude) await gravarSaudeDaAusencia({ grupoId, funcionarioId })
  return true
}

/** Pergunta o porquê e apaga. Falso quando a pessoa desistiu. */
export async function excluirLancamento(
  { grupoId, itens, rotulo, de }: PeriodoDeAusencia,
  empresaId: Exclusao['empresaId'],
  temSaude: boolean,
): Promise<boolean> {
  const porque = await pedirTexto({
    titulo: 'Excluir esta ausência?',
    tom: 'perigo',
    mensagem: 'Os dias voltam a seguir o ponto. Um afastamento pelo INSS lançado junto se cancela na Escala zerada.',
    detalhes: [{ rotulo, valor: diaBr(de) }],
    rotulo: 'Por que excluir?',
    minimo: 5,
    maximo: 200,
    confirmar: 'Excluir',
  })
  return !!porque && apagarLancamento({ grupoId, itens, empresaId, temSaude, porque })
}
