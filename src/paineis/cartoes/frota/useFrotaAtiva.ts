import { useFrota } from '@/frota/useFrota'
import { usePainel } from '../../quadro/chao/usePainel'

export const MOTIVO_DA_FROTA = 'não consegui ler a frota agora'
export const ABRIR_A_FROTA = { para: '/app/frota', texto: 'abrir a frota' }

/** Os carros em uso no cadastro, da empresa escolhida. */
export function useFrotaAtiva() {
  const { pertenceEmpresa } = usePainel()
  const { frota, ...leitura } = useFrota()
  const { veiculos, config } = frota
  const carros = veiculos.filter(({ situacao, empresaId }) => situacao === 'ativo' && pertenceEmpresa(empresaId))
  return { carros, vencimentos: config.vencimentos, leitura }
}
