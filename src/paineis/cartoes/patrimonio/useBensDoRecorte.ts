import { definicoesDosTipos } from '@/almoxarifado/bens/definicoesDosTipos'
import { linhasDoPosto, postoBaseDoBem } from '@/almoxarifado/postos/patrimonioPosto'
import type { ConfigDoPatrimonio } from '@/almoxarifado/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { postoAtivo } from '@/escalas/jornada/situacaoDoPosto'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { usePainel } from '../../quadro/chao/usePainel'

export const ABRIR_O_PATRIMONIO = { para: '/app/equipamentos', texto: 'abrir o patrimônio' }

/** O que cada posto ativo do recorte devia ter, e tem; nulo enquanto não se sabe. */
export function useBensDoRecorte() {
  const { postos, postoNaEmpresa, leitura } = usePainel()
  const ativos = useColecaoConferida('ativos')
  const config = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  const estado = estadoDasLeituras(ativos, config, leitura)
  if (!postos || estado.erro || estado.carregando) return { bens: null, leitura: estado }

  const porPosto = agruparPor(ativos.data, postoBaseDoBem)
  const catalogo = [...definicoesDosTipos, ...(config.data?.tiposExtras ?? [])]
  return {
    leitura: estado,
    bens: {
      porPosto: postos
        .filter(posto => postoAtivo(posto) && postoNaEmpresa({ postoId: posto.id, clienteId: posto.clienteId }))
        .map(posto => ({ posto, linhas: linhasDoPosto(porPosto.get(posto.id) ?? [], posto, catalogo) })),
      semFicha: ativos.data.filter(({ derivadoEm }) => !derivadoEm).length,
    },
  }
}
