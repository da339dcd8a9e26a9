/*
 * Gives the equipment cards the active posts in scope with their coverage lines, along with the
 * reading state. It joins three readings, the items, the patrimony settings and the panel's
 * registers, and bens stays null until they have settled without error. Callers use leitura to
 * explain that null.
 */
import { useMemo } from 'react'
import { definicoesDosTipos } from '@/almoxarifado/bens/definicoesDosTipos'
import { linhasDoPosto, postoBaseDoBem } from '@/almoxarifado/postos/patrimonioPosto'
import type { ConfigDoPatrimonio } from '@/almoxarifado/tipos'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'

export const ABRIR_O_PATRIMONIO = { para: '/app/equipamentos', texto: 'abrir o patrimônio' }

/** O que cada posto ativo do recorte devia ter, e tem; nulo enquanto não se sabe. */
export function useBensDoRecorte() {
  const painel = usePainel()
  const { postos, postoNaEmpresa } = painel
  const ativos = useColecaoConferida('ativos')
  const config = useDoc<{ id: string } & Partial<ConfigDoPatrimonio>>('config', 'patrimonio')
  const leitura = estadoDasLeituras(ativos, config, leituraDosCadastros(painel))
  const pronto = !leitura.erro && !leitura.carregando
  const bens = useMemo(() => {
    if (!postos || !pronto) return null
    const porPosto = agruparPor(ativos.data, postoBaseDoBem)
    // Extra types from the settings go after the built-in ones; without a settings document the
    // built-in list stands alone.
    const tipos = {
      catalogo: [...definicoesDosTipos, ...(config.data?.tiposExtras ?? [])],
      tiposConsumoExtras: config.data?.consumo,
    }
    // Posts are filtered by active status and company, but semFicha counts over the whole
    // collection, with no post filter. A post that has no items is still kept, its lines worked
    // out from an empty list.
    return {
      porPosto: postos
        .filter(posto => postoAtivo(posto) && postoNaEmpresa({ postoId: posto.id, clienteId: posto.clienteId }))
        .map(posto => ({ posto, linhas: linhasDoPosto(porPosto.get(posto.id) ?? [], posto, tipos) })),
      semFicha: ativos.data.filter(({ derivadoEm }) => !derivadoEm).length,
    }
  }, [pronto, postos, postoNaEmpresa, ativos.data, config.data])
  return { bens, leitura }
}
