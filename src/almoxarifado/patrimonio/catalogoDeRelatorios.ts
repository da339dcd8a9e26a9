/*
 * Defines the printable reports on the goods. Each builder takes the goods and the alert context
 * and returns columns, rows, totals and highlights as plain data, with money in centavos and dates
 * unformatted; turning them into paper is left to whoever receives the result. relatoriosDoAcervo
 * ties each id to its title and builder, and relatorioDoAcervo is the way in that joins the two.
 */
import { diaNoFuso } from '@/data/calendario/fuso'
import { dinheiroDoPapel } from '@/data/papel/blocos'
import { compararTexto } from '@/data/texto/basico'
import type { ContextoDosAlertas } from '../bens/alertas'
import { custoDoBem, resumoDoCusto } from '../bens/custoDoBem'
import { estaBaixado, tipoDePerda } from '../bens/filtrarAtivos'
import { ondeEstaOBem } from '../bens/ondeEstaOBem'
import { valorDosBens } from '../bens/resumoDoPatrimonio'
import { rotuloDoMotivoDaBaixa, rotulosDosEstadosDoAtivo } from '../bens/vocabulario'
import type { Ativo } from '../tipos'
import { vencimentosProximos } from './indicadoresDoAcervo'
import type { ColunaDoRelatorio, RelatorioDoAcervo } from './relatorioDoAcervo'

/**
 * The title is left out because it belongs to the catalogue entry; relatorioDoAcervo adds it at
 * the end.
 */
type Montar = (ativos: readonly Ativo[], ctx: ContextoDosAlertas) => Omit<RelatorioDoAcervo, 'titulo'>

/**
 * In this and the two helpers below, chave must match a key of the rows, and of totais when the
 * column is summed. They are plain strings, so a mismatch is not caught by the types.
 */
const texto = (chave: string, titulo: string, largura?: string): ColunaDoRelatorio => ({ chave, titulo, largura })
const data = (chave: string, titulo: string): ColunaDoRelatorio => ({ chave, titulo, tipo: 'data', largura: '12%' })
const dinheiro = (chave: string, titulo: string): ColunaDoRelatorio => ({
  chave,
  titulo,
  tipo: 'dinheiro',
  alinhamento: 'direita',
  largura: '13%',
})
const DO_BEM = [texto('patrimonio', 'Patrimônio', '13%'), texto('categoria', 'Tipo')]

/**
 * Goods written off get no row. Rows and summary use the same agoraMs, so depreciation is measured
 * at one moment in both.
 */
const valorEDepreciacao: Montar = (ativos, { agoraMs }) => {
  const linhas = ativos
    .filter(ativo => !estaBaixado(ativo))
    .map(ativo => {
      const custo = custoDoBem(ativo, agoraMs)
      const { patrimonio, categoria, dataAquisicao } = ativo
      return {
        patrimonio,
        categoria,
        dataAquisicao,
        aquisicao: custo.aquisicaoCentavos,
        conserto: custo.manutencaoCentavos,
        valeHoje: custo.valorContabilCentavos,
      }
    })
  const carteira = resumoDoCusto(ativos, agoraMs)
  return {
    colunas: [
      ...DO_BEM,
      data('dataAquisicao', 'Comprado em'),
      dinheiro('aquisicao', 'Aquisição'),
      dinheiro('conserto', 'Consertos'),
      dinheiro('valeHoje', 'Vale hoje'),
    ],
    linhas,
    totais: {
      aquisicao: carteira.aquisicaoCentavos,
      conserto: carteira.manutencaoCentavos,
      valeHoje: carteira.valorContabilCentavos,
    },
    destaques: [
      { rotulo: 'Bens', valor: `${carteira.bens}` },
      { rotulo: 'Já depreciados', valor: `${carteira.jaDepreciados}` },
      { rotulo: 'Sem valor', valor: `${carteira.semValor}` },
      { rotulo: 'Sem data de compra', valor: `${carteira.semData}` },
    ],
  }
}

const vencimentos: Montar = (ativos, ctx) => {
  // Overdue dates come in this list too, with negative dias. Zero falls on the coming side of the
  // highlights: -1, 0 and 5 count as one overdue and two still to come.
  const proximos = vencimentosProximos(ativos, ctx)
  return {
    colunas: [...DO_BEM, texto('onde', 'Onde está', '24%'), texto('oQue', 'O que vence', '18%'), data('data', 'Até')],
    linhas: proximos.map(({ ativo, rotulo, data: ate }) => ({
      patrimonio: ativo.patrimonio,
      categoria: ativo.categoria,
      onde: ondeEstaOBem(ativo),
      oQue: rotulo,
      data: ate,
    })),
    totais: {},
    destaques: [
      { rotulo: 'Já vencidos', valor: `${proximos.filter(({ dias }) => dias < 0).length}` },
      { rotulo: 'Vencem em 90 dias', valor: `${proximos.filter(({ dias }) => dias >= 0).length}` },
    ],
  }
}

/**
 * Covers goods written off as lost and goods merely missing. The latter have no write-off reason,
 * so their situation falls back to the 'extraviado' label; a missing serial number falls back to
 * the imei.
 */
const perdas: Montar = ativos => {
  const perdidos = ativos.filter(ativo => tipoDePerda(ativo))
  return {
    colunas: [
      ...DO_BEM,
      texto('serie', 'Série', '16%'),
      texto('situacao', 'Situação', '20%'),
      data('baixadoEm', 'Baixa'),
      dinheiro('valor', 'Aquisição'),
    ],
    linhas: perdidos.map(ativo => ({
      patrimonio: ativo.patrimonio,
      categoria: ativo.categoria,
      serie: ativo.serie || ativo.imei,
      situacao: rotuloDoMotivoDaBaixa(ativo.baixaMotivo) || rotulosDosEstadosDoAtivo.extraviado,
      baixadoEm: diaNoFuso(ativo.baixadoEm),
      valor: ativo.valorAquisicaoCentavos,
    })),
    totais: { valor: valorDosBens(perdidos) },
    destaques: [
      { rotulo: 'Bens perdidos', valor: `${perdidos.length}` },
      { rotulo: 'Valor de compra', valor: dinheiroDoPapel(valorDosBens(perdidos)) },
    ],
  }
}

const comPessoas: Montar = ativos => {
  const entregues = ativos.filter(({ posseTipo }) => posseTipo === 'pessoa')
  // map creates a new array, so the sort that follows does not disturb the readonly list received.
  // A good without a holder name enters with empty text, which keeps the comparison on strings.
  const linhas = entregues
    .map(ativo => ({
      pessoa: ativo.posseNome ?? '',
      patrimonio: ativo.patrimonio,
      categoria: ativo.categoria,
      desde: diaNoFuso(ativo.movidoEm),
      termo: ativo.termoAssinado ? 'assinado' : 'SEM TERMO',
      valor: ativo.valorAquisicaoCentavos,
    }))
    .sort((a, b) => compararTexto(a.pessoa, b.pessoa))
  return {
    colunas: [
      texto('pessoa', 'Com quem'),
      ...DO_BEM,
      data('desde', 'Desde'),
      texto('termo', 'Termo', '13%'),
      dinheiro('valor', 'Aquisição'),
    ],
    linhas,
    totais: { valor: valorDosBens(entregues) },
    destaques: [
      { rotulo: 'Com pessoas', valor: `${entregues.length}` },
      { rotulo: 'Sem termo', valor: `${entregues.filter(({ termoAssinado }) => !termoAssinado).length}` },
    ],
  }
}

/**
 * The menu of the goods list is built from these entries in this order, so a new entry here
 * appears there by itself. satisfies checks each entry while as const keeps the exact keys, which
 * IdDoRelatorio needs to be a closed set of ids.
 */
export const relatoriosDoAcervo = {
  valor: { titulo: 'Valor e depreciação', montar: valorEDepreciacao },
  pessoas: { titulo: 'Bens com pessoas', montar: comPessoas },
  vencimentos: { titulo: 'Vencimentos', montar: vencimentos },
  perdas: { titulo: 'Perdas', montar: perdas },
} as const satisfies Record<string, { titulo: string; montar: Montar }>

export type IdDoRelatorio = keyof typeof relatoriosDoAcervo

export function relatorioDoAcervo(
  id: IdDoRelatorio,
  ativos: readonly Ativo[],
  ctx: ContextoDosAlertas,
): RelatorioDoAcervo {
  // The id needs no check at run time as long as it has the type IdDoRelatorio; one forced in by a
  // cast and absent from the catalogue would throw here.
  const { titulo, montar } = relatoriosDoAcervo[id]
  return { titulo, ...montar(ativos, ctx) }
}
