import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { ORIGEM_FERIAS_AUTOMATICO } from '@/escalas/jornada/ausenciasPorDia'
import { diasQueContam } from './quandoNaoVem'
import { postosDaPessoa, refazerEquipe } from './refazerEquipe'

/** Os dias que o registro toma, se são dos que contam para as rondas de agora. */
function porPerto(registro: Ferias | Ocorrencia | null): boolean {
  if (!registro || ('origem' in registro && registro.origem === ORIGEM_FERIAS_AUTOMATICO)) return false
  const [de, fim = de] = 'inicio' in registro ? [registro.inicio, registro.fim] : [registro.data, registro.dataFim]
  const contam = diasQueContam()
  return de <= contam.ate && fim >= contam.de
}

/** De quem fica fora, ou afinal vem, muda quem faz as rondas do posto nesses dias. */
export default gatilho<Ferias | Ocorrencia>({
  colecao: ['ferias', 'ocorrencias', 'frequencia_ajustes'],
  quando: ({ antes, depois }) => porPerto(antes) || porPerto(depois),
  async executar({ ambiente, antes, depois }, { banco }) {
    const { funcionarioId } = (depois ?? antes)!
    await refazerEquipe(banco, ambiente, await postosDaPessoa(banco, ambiente, funcionarioId))
  },
})
