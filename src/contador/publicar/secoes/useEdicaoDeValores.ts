import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useAuth } from '@/sessao/contexto'
import { useArea } from '../../entrar/area'
import type { DefinicaoDeFiltro } from '../../pecas/filtros'
import { useItensDoRascunho } from '../../pecas/itensDosLotes'
import { useFiltrosDaUrl } from '../../pecas/useFiltrosDaUrl'
import { useLotesEmAberto, useOpcoesDaEmpresa, useValoresPublicados } from '../leiturasDaEmpresa'
import { nomesDe } from '../textosDoItem'

/** Grava-se no do endereço; senão, no último em que o próprio contador mexeu; senão, num que ainda vai nascer. */
function useRascunhoAtual(pedido: string | undefined) {
  const uid = useAuth().ator?.uid
  const [idNovo] = useState(novoId)
  const { dados, ...leitura } = useLotesEmAberto()
  const rascunhos = dados.filter(({ situacao, origem }) => situacao === 'rascunho' && origem === 'manual')
  const meus = rascunhos.filter(({ autorUid }) => autorUid === uid)
  const opcoes = [
    ...meus.map(({ id, titulo }) => ({ valor: id, rotulo: titulo })),
    // O rascunho de um pedido resolve o pedido: o que não é dele precisa de outro lugar.
    ...(meus.every(({ solicitacaoId }) => solicitacaoId) ? [{ valor: idNovo, rotulo: 'Um rascunho novo' }] : []),
    ...rascunhos
      .filter(um => !meus.includes(um))
      .map(({ id, titulo }) => ({ valor: id, rotulo: `${titulo} (de outro contador)` })),
  ]
  const id = (opcoes.find(({ valor }) => valor === pedido) ?? opcoes[0]!).valor
  const escolha: DefinicaoDeFiltro = { chave: 'lote', rotulo: 'Guardar em', opcoes, todas: null }
  return { ...leitura, id, escolha, existe: rascunhos.some(um => um.id === id) }
}

/** O que as telas de valores dividem: o publicado que ainda vale ou vai valer, o rascunho e os nomes. */
export function useEdicaoDeValores() {
  const { orgId, tela, vinculo } = useArea()
  const endereco = useFiltrosDaUrl(tela, vinculo.empresas)
  const opcoes = useOpcoesDaEmpresa()
  const valores = useValoresPublicados()
  const rascunho = useRascunhoAtual(endereco.filtros.lote)
  const doRascunho = useItensDoRascunho(orgId, rascunho.existe ? rascunho.id : null)
  const dia = hoje()
  return {
    erro: estadoDasLeituras(opcoes, valores, rascunho, doRascunho).erro,
    carregando: estadoDasLeituras(opcoes, valores, rascunho).carregando,
    opcoes,
    rascunho,
    nomes: nomesDe(opcoes),
    itens: doRascunho.itens,
    endereco: { ...endereco, filtros: { ...endereco.filtros, lote: rascunho.id } as typeof endereco.filtros },
    publicados: valores.dados
      .filter(({ vigencia }) => !vigencia.fim || vigencia.fim >= dia)
      .sort((a, b) => a.vigencia.inicio.localeCompare(b.vigencia.inicio) || a.seq - b.seq),
  }
}

export type EdicaoDeValores = ReturnType<typeof useEdicaoDeValores>
