/*
 * Puts together the filtered and sorted list, with its notices and chips. The month flag and most
 * filters come from the address, while search and order are kept by the screen's own filter hook.
 * Notices are grouped from the sorted pending items before the other filters apply, so choosing
 * one notice does not make the rest disappear.
 */
import { useMemo } from 'react'
import { chavesDe } from '@/data/empresa/chavesDe'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { agruparAvisos } from '../../emitir/avisosDoAFaturar'
import { ordenarAFaturar } from '../../emitir/leituraDoAFaturar'
import type { PropsComLeitura } from '../MolduraDoAFaturar'
import { chipsDoAFaturar, lerFiltrosDoAFaturar, PARAMETROS, passaNoAFaturar, pendencias } from './filtrosDoAFaturar'

export const ORDENS = {
  cliente: { nome: 'Cliente', direcao: 'asc' },
  bruto: { nome: 'Maior bruto', direcao: 'desc' },
  liquido: { nome: 'Maior líquido', direcao: 'desc' },
  data: { nome: 'Data prevista', direcao: 'asc' },
  situacao: { nome: 'Situação', direcao: 'asc' },
} as const

export function useListaAFaturar({ central, leitura: { resultado } }: PropsComLeitura) {
  const { competencia, hoje, nomes } = central
  const [{ busca, ordem: pedida }, mudarNaTela] = useFiltrosDaTela({ busca: '', ordem: '' })
  // The stored order is plain text, so it is checked against the known orders; anything else
  // becomes the empty string, meaning the default order.
  const ordem = chavesDe(ORDENS).find(id => id === pedida) ?? ''
  const filtros = lerFiltrosDoAFaturar(central.parametros, busca)
  const { soACompetencia } = filtros
  // Without a chosen order the items go by 'competencia', ascending. The direction table is read
  // only when an order is set, so the lookup has a valid key.
  const todas = useMemo(() => {
    const delas = pendencias(resultado.itens, soACompetencia, competencia, hoje)
    return ordenarAFaturar(delas, ordem || 'competencia', ordem ? ORDENS[ordem].direcao : 'asc', nomes.cliente)
  }, [resultado, soACompetencia, competencia, hoje, ordem, nomes])
  const avisos = useMemo(() => agruparAvisos(todas), [todas])
  return {
    filtros,
    todas,
    avisos,
    ordem,
    setOrdem: (ordem: string) => mudarNaTela({ ordem }),
    visiveis: todas.filter(item => passaNoAFaturar(item, filtros, hoje, nomes.cliente(item.clienteId))),
    chips: chipsDoAFaturar(filtros, competencia, avisos),
    // Search goes to the screen's state and the rest to the address under its short name. Because
    // of the cast, the caller must pass a key of PARAMETROS; the type checker will not catch
    // another name.
    mudar: (filtro: string, valor: string) =>
      filtro === 'busca'
        ? mudarNaTela({ busca: valor })
        : central.mudarNoEndereco({ [PARAMETROS[filtro as keyof typeof PARAMETROS]]: valor }),
  }
}

export type ListaAFaturar = ReturnType<typeof useListaAFaturar>
