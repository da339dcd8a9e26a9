/*
 * Prepares a function that closes any month of one company from the demonstration collection, in
 * the form ready to be stored. Orders and clock-in records are read once when it is created and
 * shared by the months, while the benefit base is built again for each competencia. The caller
 * passes the previous retrato as cadeia, or null for the first month.
 */
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { baseDoAcervo, pedidosDoAcervo } from '../../pedidos/demonstracao/pedidosDoAcervo'
import { apurarCompetencia } from '../apuracaoDaCompetencia'
import { montarApuracaoParaGravar } from '../montarApuracao'
import type { Retrato } from '../tipos'

export function apuradorDoAcervo(acervo: Acervo, hoje: Dia, empresaId: string) {
  const exemplos = pedidosDoAcervo(acervo).filter(({ pedido }) => pedido.empresaId === empresaId)
  const pedidos = exemplos.map(({ pedido }) => pedido)
  const ponto = {
    pontos: porPessoa(acervo<Ponto>('pontos')),
    ajustes: porPessoa(acervo<AjusteDeFrequencia>('frequencia_ajustes')),
  }
  return (competencia: Mes, cadeia: Retrato | null) => {
    const base = baseDoAcervo(acervo, competencia, hoje)
    function linhasDe(pedidoId: string) {
      // The id has to belong to one of the company's orders collected above; for any other, find
      // returns undefined and the destructuring throws.
      const { pedido, linhas } = exemplos.find(({ pedido }) => pedido.id === pedidoId)!
      const { tarifasVT: tabela = [], integracoesVT: integracoes = [] } = base.config
      // Repeating the order's own linhasVersao satisfies the version match that compradoNosPedidos
      // demands of frozen lines.
      return { pedidoId, versao: pedido.linhasVersao, linhas, tabela, integracoes, foraDoPedido: [] }
    }
    // The clock is fixed from hoje, so the same day gives the same moment on each run.
    const agora = new Date(`${hoje}T15:00:00.000Z`)
    return montarApuracaoParaGravar({
      competencia,
      empresaId,
      empresaNome: pedidos[0]?.empresaNome ?? '',
      pedidos,
      cadeia,
      versao: 1,
      gravacao: 'exemplo',
      motivo: '',
      apuradoPorNome: 'Departamento pessoal',
      apuradoEm: `${proximaCompetencia(competencia)}-01T03:00:00.000Z`,
      apurada: apurarCompetencia({ competencia, empresaId, pedidos, linhasDe, base, agora }, ponto),
    })
  }
}
