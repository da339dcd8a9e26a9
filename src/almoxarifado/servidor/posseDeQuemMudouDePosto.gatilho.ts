import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import { idDaPosse } from '../saldos/posseGuardada'

const ondeTrabalha = (lotacao: Lotacao | null): string | null =>
  lotacao && lotacaoEmVigor(lotacao) ? lotacao.postoId : null

/** Quem muda de posto leva o uniforme e o equipamento: quem cuida do posto novo é quem os cobra e recebe de volta. */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => ondeTrabalha(antes) !== ondeTrabalha(depois),
  async executar({ ambiente, antes, depois }, { banco }) {
    const dono = { tipo: 'pessoa', id: (depois ?? antes)!.funcionarioId } as const
    if (!(await banco.ler(`orgs/${ambiente}/almox_posses/${idDaPosse(dono)}`))) return
    const { refazerPosse } = await import('./refazerPosse')
    await refazerPosse(banco, ambiente, dono)
  },
})
