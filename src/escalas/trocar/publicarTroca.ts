import { onde } from '@nuvem/cliente/banco'
import { diaEMes } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista } from '@/data/texto/basico'
import { publicarTurnos } from '../agenda/gravarTurnos'
import { comOsTurnos, criarQuadro, type RegistrosDoQuadro, SEM_TURNOS } from '../agenda/quadro'
import { entreOsDias } from '../conferir/historicoDaEscala'
import type { Posto } from '../tipos'
import type { PlantaoTrocado } from './troca'

/** Trocar dias publicados tira-os da escala: até se publicarem, nenhum dos dois os vê, nem se ouve se alguém não vier. */
export interface TrocaPorPublicar {
  texto: string
  plantoes: PlantaoTrocado[]
}

/** Só os plantões que a troca passou de um para o outro, como a escala agora os tem: o resto do período fica como está. */
export async function publicarTroca(
  posto: Posto,
  plantoes: readonly PlantaoTrocado[],
  { funcionarios, config }: Pick<RegistrosDoQuadro, 'funcionarios' | 'config'>,
): Promise<string> {
  const dias = plantoes.map(({ data }) => data).sort()
  const daqui = onde('postoId', '==', posto.id)
  const [escalas, turnos] = await Promise.all([
    lerUmaVez('escalas', daqui),
    lerUmaVez('turnos', daqui, ...entreOsDias(dias[0]!, dias.at(-1)!)),
  ])
  const montar = criarQuadro({ postos: [posto], escalas, funcionarios, ocorrencias: [], ferias: [], config, dias })
  const celulas = montar(comOsTurnos(SEM_TURNOS, turnos)).flatMap(linha => linha.celulas)
  const trocados = celulas.map(celula => ({
    ...celula,
    pessoas: celula.pessoas.filter(({ funcionarioId }) =>
      plantoes.some(plantao => plantao.data === celula.data && plantao.funcionarioId === funcionarioId),
    ),
  }))
  return publicarTurnos(trocados, `${posto.nome} · troca de ${emLista(dias.map(diaEMes))}`)
}
