/*
 * Lists what is still out with people and postos, one row per holding in dados.posse. passa
 * applies the report filters, procurar narrows by the search text, and the rows are then sorted by
 * holder and item. Counters, totals and the optional column for losses are worked out from that
 * final list, so they agree with what is shown. Values come from the average cost currently held
 * in saldos, not from the delivery.
 */
import { ficaComAlguem } from '@/cadastro/saida/bensEmPosse'
import { diasEntre } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { PosseComPosto } from '../../dados/quemTemOQue'
import { formatarQuantidade } from '../../saldos/quantidades'
import { colunaComApoio, colunaDeData, colunaDeDinheiro, colunaDeQuantidade, colunaDoItem, noTom } from '../colunas'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { juntos, procurar, somaDeQuantidades } from './comum'

const NATUREZA_DA_POSSE = { emprestimo: 'Empréstimo', pessoal: 'Entregue à pessoa', consumo: 'Consumo' }
/**
 * Used when there is no return date, so the wording depends on the nature of the holding.
 */
const SEM_PRAZO = { emprestimo: 'Sem prazo', consumo: 'Consumo enviado', pessoal: 'Em uso' }

/**
 * A blank filter lets everything through, but holdings with nothing left (comEle of 0) drop out in
 * any case. destinoId is compared only for a pessoa, because the same field also carries the id of
 * a posto. The postoId test ignores the kind of holder, so choosing a posto also brings the people
 * linked to it.
 */
const passa = (
  posse: PosseComPosto,
  { pessoaId, destinoTipo, postoId, clienteId, categoria, soAtrasados, incluirConsumo }: RecorteDoRelatorio,
): boolean =>
  posse.comEle > 0 &&
  (incluirConsumo || ficaComAlguem(posse)) &&
  (!pessoaId || (posse.destinoTipo === 'pessoa' && posse.destinoId === pessoaId)) &&
  (!destinoTipo || posse.destinoTipo === destinoTipo) &&
  (!postoId || posse.postoId === postoId) &&
  (!clienteId || posse.clienteId === clienteId) &&
  (!categoria || posse.categoria === categoria) &&
  (!soAtrasados || posse.atrasado)

function apoioDeQuemTem({ destinoTipo, postoNome, clienteNome }: PosseComPosto): string {
  const [tipo, onde] = destinoTipo === 'pessoa' ? ['Pessoa', postoNome] : ['Posto', clienteNome]
  // Dropping empty parts avoids a dangling separator: a pessoa with no postoNome reads just
  // 'Pessoa'.
  return [tipo, onde].filter(Boolean).join(' · ')
}

export function naRua(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<PosseComPosto> {
  const { hoje, itensPorId, saldos, veValores } = dados
  const linhas = procurar(
    dados.posse.filter(posse => passa(posse, recorte)),
    recorte.busca,
    ({ destinoNome }) => destinoNome,
    ({ itemNome, postoNome }) => juntos(itemNome, postoNome),
  ).toSorted((a, b) => compararTexto(a.destinoNome, b.destinoNome) || compararTexto(a.itemNome, b.itemNome))

  // Without an integer average cost the result is null, which keeps an unknown value apart from a
  // real 0; the total adds it as 0. Each row is rounded to whole cents before summing: 2.5 units
  // at 333 cents give 832.5, which becomes 833.
  const valorDe = ({ itemId, comEle }: PosseComPosto): number | null => {
    const custo = saldos.get(itemId)?.custoMedioCentavos
    return Number.isInteger(custo) ? Math.round(comEle * custo!) : null
  }
  // Lateness is tested first, because a late holding with a return date would otherwise read 'No
  // prazo'.
  const situacao = ({ atrasado, devolverAte, natureza }: PosseComPosto): string => {
    if (atrasado) return `Atrasado (${diasEntre(devolverAte, hoje)} dias)`
    return devolverAte ? 'No prazo' : SEM_PRAZO[natureza]
  }
  const unidades = formatarQuantidade(somaDeQuantidades(linhas.map(({ comEle }) => comEle)))
  const haPerdido = linhas.some(({ perdido }) => perdido > 0)
  const atrasados = linhas.filter(({ atrasado }) => atrasado).length
  // Counts holders, not rows: a pessoa with three items in the list counts once.
  const quantos = (tipo: PosseComPosto['destinoTipo']) =>
    formatarQuantidade(new Set(linhas.filter(l => l.destinoTipo === tipo).map(l => l.destinoId)).size)
  const total = linhas.reduce((soma, linha) => soma + (valorDe(linha) ?? 0), 0)

  const quem = colunaComApoio<PosseComPosto>('quem', 'Com quem / onde', l => l.destinoNome, apoioDeQuemTem)
  // Columns whose condition fails become false and are filtered out before returning. The first
  // one keeps what colunaComApoio built but replaces the paper width and the plain text, which
  // then names the kind of holder in parentheses.
  const colunas: (ColunaDoRelatorio<PosseComPosto> | false)[] = [
    { ...quem, larguraNoPapel: '22%', texto: ({ destinoNome, destinoTipo }) => `${destinoNome} (${destinoTipo})` },
    colunaDoItem(({ itemId, itemNome, tamanho, natureza }) => ({
      nome: tamanho ? `${itemNome} (${tamanho})` : itemNome,
      item: itensPorId.get(itemId),
      apoio: NATUREZA_DA_POSSE[natureza],
    })),
    colunaDeQuantidade('entregue', 'Entregue', { valor: ({ entregue }) => entregue }),
    colunaDeQuantidade('devolvido', 'Devolvido', { valor: ({ devolvido }) => devolvido }),
    haPerdido && colunaDeQuantidade('perdido', 'Extraviado e reposto', { valor: ({ perdido }) => perdido }),
    colunaDeQuantidade('comEle', 'Com ele / no posto', {
      valor: ({ comEle }) => comEle,
      unidade: ({ unidade }) => unidade,
      total: unidades,
    }),
    colunaDeData('ultima', 'Última entrega', ({ ultimaEntrega }) => ultimaEntrega),
    colunaDeData('devolver', 'Devolver até', ({ devolverAte }) => devolverAte),
    {
      id: 'situacao',
      titulo: 'Situação',
      texto: situacao,
      celula: linha => noTom(situacao(linha), linha.atrasado ? 'grave' : 'neutro'),
    },
    veValores && colunaDeDinheiro('valor', 'Valor (custo médio)', valorDe, total),
  ]
  return {
    linhas,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ chave }) => chave,
    tomDaLinha: ({ atrasado }) => (atrasado ? 'grave' : 'neutro'),
    resumo: [
      { rotulo: 'Pessoas', valor: quantos('pessoa') },
      { rotulo: 'Postos', valor: quantos('posto') },
      { rotulo: 'Unidades na rua', valor: unidades },
      { rotulo: 'Atrasados', valor: formatarQuantidade(atrasados), tom: atrasados ? 'grave' : 'neutro' },
    ],
    notas: [
      dados.notaDaPosse,
      'Com ele = entregue − devolvido (a devolução quita primeiro o prazo mais antigo). O posto de uma pessoa é o gravado na última entrega para ela.',
      ...(haPerdido ? ['O que se extraviou e já se repôs também sai do que está com ele.'] : []),
      ...(recorte.incluirConsumo ? ['Inclui material de consumo mandado ao posto ou à pessoa, que não volta.'] : []),
    ],
    vazio: recorte.soAtrasados ? 'Nenhum material atrasado neste recorte.' : 'Nenhum material na rua neste recorte.',
  }
}
