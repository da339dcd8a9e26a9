import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { lerConfigDaFrota, lerVeiculo } from '@/frota/regras/veiculo'
import { usePainel } from '../../quadro/chao/usePainel'

export const MOTIVO_DA_FROTA = 'não consegui ler a frota agora'
export const ABRIR_A_FROTA = { para: '/app/frota', texto: 'abrir a frota' }

/** Só o que o servidor já confirmou: a cópia do aparelho diria em dia um carro que venceu ontem. */
export function useVeiculosConferidos() {
  const lidos = useColecaoConferida('veiculos')
  const veiculos = useMemo(() => lidos.data.map(dados => lerVeiculo(dados, dados.id)), [lidos.data])
  return { veiculos, ...estadoDasLeituras(lidos) }
}

/** Os carros em uso no cadastro, da empresa escolhida. */
export function useFrotaAtiva() {
  const { pertenceEmpresa } = usePainel()
  const { veiculos, ...lidos } = useVeiculosConferidos()
  const config = useDoc('config', 'frota')
  const carros = veiculos.filter(({ situacao, empresaId }) => situacao === 'ativo' && pertenceEmpresa(empresaId))
  const { vencimentos } = lerConfigDaFrota(config.data)
  return { carros, vencimentos, leitura: estadoDasLeituras(lidos, config) }
}
