/*
 * Collects what is set beside the bank lines: clients, contracts, companies, suppliers, active
 * grouped charges and the transfers around the statement period. One memo turns these reads and
 * the titles already in the work object into lookups by id and two functions, one describing a
 * title and one suggesting a charge for a line. The hook returns those lookups together with the
 * raw lists, so the caller gets a single object to hand to the code that builds the lines.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { somarDias } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { DIAS_ATE_PAGAR_DE_NOVO } from '@/folha/pagamentos/devidoNoDia'
import type { Oferta } from '../casar/agendaDeTitulos'
import type { TransacaoDoExtrato } from '../casar/tipos'
import { ehDosEventos, JANELA_DE_DIAS } from '../casar/titulo'
import type { ExtratoEmTrabalho } from '../extratos/trabalho'
import { quemSeConhece } from './donoDoDocumento'
import { ehSalarioDaFolha } from './folha'
import type { SobreOTitulo } from './razoes'
import { sugestaoDaCobranca } from './sugestaoDaCobranca'

export type DadosDaLista = ReturnType<typeof useDadosDaLista>

/** O que o sistema tem para pôr ao lado das linhas do banco. */
export function useDadosDaLista({ extrato, conta, titulos }: ExtratoEmTrabalho) {
  const [{ de, ate }, contaId] = [extrato, conta?.id]
  const { data: clientes } = useCollection('clientes')
  const { data: casas } = useCollection('eventos_clientes')
  const { data: contratos } = useCollection('contratos')
  const { data: empresas } = useCollection('empresas')
  const { fornecedores } = useFornecedores()
  const { data: cobrancas } = useCollection('cobrancas_agrupadas', onde('status', '==', 'ativa'))
  // The range reaches further back than forward: DIAS_ATE_PAGAR_DE_NOVO plus JANELA_DE_DIAS before
  // the first day, but only JANELA_DE_DIAS after the last. Unless both dates are known, semColecao
  // takes the place of the collection name, and the empty strings merely fill the arguments.
  const transferencias = useColecaoConferida(
    de && ate ? 'transferencias' : semColecao,
    onde('em', '>=', de ? somarDias(de, -DIAS_ATE_PAGAR_DE_NOVO - JANELA_DE_DIAS) : ''),
    onde('em', '<=', ate ? somarDias(ate, JANELA_DE_DIAS) : ''),
  )
  const { config: dp } = useParametrosDP()

  // The returned functions keep their identity until a dependency changes. That matters because
  // sobreOTitulo is itself a dependency of the memo that assembles the list of lines.
  const consultas = useMemo(() => {
    const faturas = mapaPorId(titulos.faturas)
    const despesas = mapaPorId(titulos.despesas)
    const clientePorId = mapaPorId<{ id: string; nome: string; cnpj?: string }>([...casas, ...clientes])
    const fornecedorPorId = mapaPorId(fornecedores)
    // Later entries overwrite earlier ones in a Map, so an id present in both lists gets the name
    // from clientes.
    const nomesDeClientes = new Map([...casas, ...clientes].map(({ id, nome }) => [id, nome]))
    // An unknown invoice still yields an object, with undefined fields and doEvento false, while
    // an unknown expense yields an empty one. Callers must accept every field as absent.
    function sobreOTitulo({ lado, id }: Pick<Oferta, 'lado' | 'id'>): SobreOTitulo {
      if (lado === 'fatura') {
        const fatura = faturas.get(id)
        const cliente = clientePorId.get(fatura?.clienteId ?? '')
        const doEvento = !!fatura && ehDosEventos(fatura)
        return { nome: cliente?.nome, documento: cliente?.cnpj, empresaId: fatura?.empresaId, doEvento }
      }
      const despesa = despesas.get(id)
      if (!despesa) return {}
      // An empty document on the expense also falls through to the supplier's cnpj, which `??`
      // would not do.
      const documento = despesa.fornecedorDocumento || fornecedorPorId.get(despesa.fornecedorId ?? '')?.cnpj
      return {
        nome: despesa.fornecedorNome,
        documento,
        empresaId: despesa.empresaId,
        deFolha: ehSalarioDaFolha(despesa),
        doEvento: ehDosEventos(despesa),
      }
    }
    const cadastrados = quemSeConhece([...casas, ...clientes], fornecedores)
    const cobrancaDaLinha = (transacao: TransacaoDoExtrato) =>
      sugestaoDaCobranca({ transacao, cobrancas, faturas, contaId, nomesDeClientes, cadastrados })
    return { nomesDeClientes, cadastrados, sobreOTitulo, cobrancaDaLinha }
  }, [titulos, clientes, casas, fornecedores, cobrancas, contaId])

  return {
    ...consultas,
    clientes,
    contratos,
    empresas,
    titulos,
    transferencias: transferencias.data,
    carregandoTransferencias: transferencias.carregando,
    /** Sem elas, a que o outro extrato já registrou sairia em dobro. */
    faltaLerTransferencias: oQueFaltaLer(estadoDasLeituras(transferencias)),
    dp,
  }
}
