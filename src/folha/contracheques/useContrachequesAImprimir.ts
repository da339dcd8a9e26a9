/*
 * Builds the payslip documents to print, one per row of the payroll preview and in the same order.
 * The payslips computed from the preview, the published monthly ones and the clients are read side
 * by side, and nothing comes out until all three are in. Each row then derives its document id,
 * which pairs the payslip computed now with the published one, if any.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { postoComCliente } from '@/escalas/jornada/postoComCliente'
import type { LinhaDaPrevia } from '../previa/lista/linhasDaPrevia'
import type { Previa } from '../previa/tipos'
import { oConferidoOuODeAgora } from './comACiencia'
import { COLECAO_CONTRACHEQUES, type Contracheque, idDoContracheque } from './contracheque'
import type { DocumentoDePagamento } from './documento'
import { useContrachequesDaPrevia } from './useContrachequesDaPrevia'

/** O contracheque de cada linha, nulos enquanto não chegam. O que a pessoa conferiu no portal sai como ela o leu, com a resposta. */
export function useContrachequesAImprimir(previa: Previa, linhas: readonly LinhaDaPrevia[]) {
  const { competencia } = previa.contexto
  const { contracheques, erro } = useContrachequesDaPrevia(previa)
  // With exactly one row the query is narrowed to that person; with none or several it covers the
  // whole month.
  const soDela = linhas.length === 1 ? [onde('funcionarioId', '==', linhas[0]!.func.id)] : []
  const publicados = useColecaoConferida<Contracheque>(
    COLECAO_CONTRACHEQUES,
    ...soDela,
    onde('competencia', '==', competencia),
    onde('tipo', '==', 'mensal'),
  )
  const { data: clientes, carregando: lendoClientes } = useCollection('clientes')
  const porId = useMemo(() => mapaPorId(publicados.data), [publicados.data])
  const docs = useMemo((): DocumentoDePagamento[] | null => {
    if (!contracheques || publicados.carregando || lendoClientes) return null
    const clientePorId = mapaPorId(clientes)
    return linhas.map(linha => {
      const id = idDoContracheque(linha.empresaId, competencia, 'mensal', linha.func.id)
      return {
        ...oConferidoOuODeAgora(contracheques.contrachequeDaPessoa(linha), porId.get(id)),
        lote: postoComCliente(linha.postoNome, clientePorId.get(linha.clienteId ?? '')?.nome),
      }
    })
  }, [linhas, contracheques, publicados.carregando, lendoClientes, clientes, porId, competencia])
  // Having no access to the published payslips is not reported as an error, while a failure to
  // read the payroll items is, and comes first.
  return { docs, publicados: porId, erro: erro ?? (publicados.semAcesso ? null : publicados.erro) }
}
