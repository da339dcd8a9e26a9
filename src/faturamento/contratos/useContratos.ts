/*
 * Gathers what the contract list needs from live collections and hands it to `lerContratos`, which
 * makes the readings shown. Invoices, documents and the billing control are read only for someone
 * who looks after billing; for others the hooks still run, but on `semColecao`. The hook returns
 * those readings, the raw records and one joined loading state.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { mesAnterior } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { cuidaDoFaturamento } from '../direitos'
import type { ControleDoFaturamento } from '../fechamento/controle'
import type { Contrato, Fatura } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'
import { DOCUMENTOS_DOS_CONTRATOS, type DocumentoDoContrato } from './documentosDoContrato'
import { lerContratos } from './leituraDosContratos'
import type { IndicesDeReajuste } from './reajusteContrato'

export interface CadastrosDosContratos {
  contratos: readonly Contrato[]
  /** De todos eles. */
  encerramentos: readonly EncerramentoDeContrato[]
  clientes: readonly Cliente[]
  empresas: readonly Empresa[]
  postos: readonly Posto[]
  indices: IndicesDeReajuste | null
}

/** A lista só precisa das faturas em aberto e das do mês passado; o histórico de um contrato, a ficha dele lê. */
function useFaturasDaLista(ler: boolean, hoje: string) {
  // Hooks must run in the same order on every render, so without the right to read it is the
  // collection that changes, not the call.
  const colecao = ler ? 'faturas' : semColecao
  const abertas = useCollection<Fatura>(colecao, onde('status', '==', 'Emitida'))
  // The month before today's: on 2027-01-04 this asks for 2026-12.
  const doMes = useCollection<Fatura>(colecao, onde('competencia', '==', mesAnterior(hoje.slice(0, 7))))
  // An invoice of last month still at "Emitida" comes in both readings; it is kept from the first
  // and dropped from the second, so it is not counted twice.
  const data = useMemo(
    () => [...abertas.data, ...doMes.data.filter(({ status }) => status !== 'Emitida')],
    [abertas.data, doMes.data],
  )
  return { data, ...juntarLeituras(abertas, doMes) }
}

export function useContratos() {
  const { ator } = useAuth()
  // With no one signed in this is false, and nothing about money is asked for.
  const veDinheiro = !!ator && cuidaDoFaturamento(ator)
  const hoje = useHoje()
  const contratos = useCollection('contratos')
  const clientes = useCollection('clientes')
  const empresas = useCollection('empresas')
  const postos = useCollection('postos')
  const encerramentos = useCollection('contratos_encerramentos')
  const faturas = useFaturasDaLista(veDinheiro, hoje)
  const documentos = useCollection<DocumentoDoContrato>(veDinheiro ? DOCUMENTOS_DOS_CONTRATOS : semColecao)
  const escalas = useCollection('escalas')
  const pessoas = useQuadroDaEquipe()
  const { data: indices } = useDoc<IndicesDeReajuste & { id: string }>('config', 'indices')
  const controle = useDoc<ControleDoFaturamento & { id: string }>(veDinheiro ? 'config' : semColecao, 'faturamento')
  // Tells an empty team from one not yet read, or that failed to load. These two readings stay out
  // of the joined state below, so the list does not wait for them.
  const equipeLida = [escalas, pessoas].every(({ carregando, erro }) => !carregando && !erro)

  // Invoices and documents go in as null, not as an empty list, for whoever may not see them: "not
  // read" is different from "there are none".
  const lidos = useMemo(
    () =>
      lerContratos({
        hoje,
        indices,
        cfgFat: controle.data,
        quem: ator,
        equipeLida,
        contratos: contratos.data,
        encerramentos: encerramentos.data,
        postos: postos.data,
        escalas: escalas.data,
        pessoas: pessoas.data,
        faturas: veDinheiro ? faturas.data : null,
        documentos: veDinheiro ? documentos.data : null,
      }),
    [
      hoje,
      indices,
      controle.data,
      ator,
      equipeLida,
      veDinheiro,
      contratos.data,
      encerramentos.data,
      postos.data,
      escalas.data,
      pessoas.data,
      faturas.data,
      documentos.data,
    ],
  )
  const cadastros: CadastrosDosContratos = {
    contratos: contratos.data,
    encerramentos: encerramentos.data,
    clientes: clientes.data,
    empresas: empresas.data,
    postos: postos.data,
    indices,
  }
  return {
    lidos,
    cadastros,
    ...juntarLeituras(contratos, clientes, empresas, postos, encerramentos, faturas, documentos, controle),
  }
}
