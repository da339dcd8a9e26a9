import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { FECHAMENTOS_DO_FINANCEIRO } from '../fechamento/fechamentoDoMes'
import { useVeOGrupoInteiro } from '../useVeOGrupoInteiro'

/** O que a depreciação lê além das contas. Vem vazio para quem olha só uma parte do grupo. */
export function useBensQueDepreciam(ler = true) {
  const grupoInteiro = useVeOGrupoInteiro() && ler
  const ativos = useColecaoConferida(grupoInteiro ? 'ativos' : semColecao)
  const fechamentos = useColecaoConferida(grupoInteiro ? FECHAMENTOS_DO_FINANCEIRO : semColecao)
  return { ativos: ativos.data, fechamentos: fechamentos.data, ...estadoDasLeituras(ativos, fechamentos) }
}
