/*
 * Builds the ABC curve: the items that left in the period, with their position, class and share of
 * the value. The period lines are cut by recorte and reduced to exits and losses; curvaAbc gives
 * the curve, and the same lines grouped by item supply name, quantity and unit. The search is
 * applied last, so it hides lines without changing position, class, share or totals.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { ehSaidaOuPerda, linhasDeConsumo } from '../../dados/linhasDoRelatorio'
import { percentualDoAlmox } from '../../itens/textosDoItem'
import { curvaAbc, type LinhaDaCurvaAbc } from '../../saldos/consumo'
import { colunaDeDinheiro, colunaDeQuantidade, colunaDoItem } from '../colunas'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { conta, linhasDoRecorte, procurar, somaDeQuantidades } from './comum'

interface LinhaDoAbc extends LinhaDaCurvaAbc {
  posicao: number
  nome: string
  quantidade: number
  unidade: string
}

const CLASSES = ['A', 'B', 'C'] as const
const ESTILO_DA_CLASSE = { A: 'font-bold', B: 'font-medium', C: 'text-slate-500' }

const colunaDePercentual = (
  id: string,
  titulo: string,
  parte: (linha: LinhaDoAbc) => number,
): ColunaDoRelatorio<LinhaDoAbc> => ({
  id,
  titulo,
  numero: true,
  texto: linha => percentualDoAlmox(parte(linha)),
  // Two decimals with a comma: a fraction of 0.33333 becomes 3333.3, rounds to 3333, is divided to
  // 33.33 and comes out as 33,33.
  csv: linha => String(Math.round(parte(linha) * 10_000) / 100).replace('.', ','),
})

export function abc(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<LinhaDoAbc> {
  const sairam = linhasDoRecorte(dados, recorte).filter(ehSaidaOuPerda)
  const porItem = agruparPor(sairam, ({ itemId }) => itemId)
  const curva = curvaAbc(linhasDeConsumo(sairam)).map((linha, i): LinhaDoAbc => {
    // The name recorded on the item's first line is preferred, then the one in the register, then
    // the word Item; the unit also comes from that first line.
    const dele = porItem.get(linha.itemId) ?? []
    return {
      ...linha,
      posicao: i + 1,
      nome: dele[0]?.itemNome || dados.itensPorId.get(linha.itemId)?.nome || 'Item',
      quantidade: somaDeQuantidades(dele.map(({ quantidade }) => quantidade)),
      unidade: dele[0]?.unidade ?? 'un',
    }
  })
  const total = curva.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // porItem counts every item that left, curva only those curvaAbc returned; 12 items against 10
  // lines gives 2, which the note reports as items without cost.
  const semCusto = porItem.size - curva.length
  // Without veValores the money column becomes false and is filtered out in the return; as it is
  // the only column with a total, the total row goes too. The percentages stay.
  const colunas: (ColunaDoRelatorio<LinhaDoAbc> | false)[] = [
    { id: 'posicao', titulo: '#', numero: true, larguraNoPapel: '5%', texto: ({ posicao }) => String(posicao) },
    colunaDoItem(({ itemId, nome }) => ({ nome, item: dados.itensPorId.get(itemId) })),
    {
      id: 'classe',
      titulo: 'Classe',
      texto: ({ classe }) => classe,
      celula: ({ classe }) => <span className={ESTILO_DA_CLASSE[classe]}>{classe}</span>,
    },
    colunaDeQuantidade('quantidade', 'Quantidade', {
      valor: ({ quantidade }) => quantidade,
      unidade: ({ unidade }) => unidade,
    }),
    dados.veValores && colunaDeDinheiro('valor', 'Valor consumido', ({ valorCentavos }) => valorCentavos, total),
    colunaDePercentual('parte', 'Parte do valor', ({ percentual }) => percentual),
    colunaDePercentual('acumulado', 'Acumulado', ({ acumulado }) => acumulado),
  ]
  return {
    linhas: procurar(curva, recorte.busca, ({ nome }) => nome),
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ itemId }) => itemId,
    resumo: CLASSES.map(classe => {
      const daClasse = curva.filter(linha => linha.classe === classe)
      const parte = daClasse.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0) / total
      return { rotulo: `Classe ${classe}`, valor: `${daClasse.length} itens · ${percentualDoAlmox(parte)}` }
    }),
    notas: [
      'Valor consumido = quantidade das saídas e perdas × custo médio gravado na saída. A classe olha onde o item começa na curva: o primeiro item é sempre A, mesmo que sozinho passe de 80%.',
      ...(semCusto
        ? [
            `${conta(semCusto, 'item saiu', 'itens saíram')} sem custo registrado e não ${semCusto === 1 ? 'entra' : 'entram'} na curva (cadastre a entrada com custo).`,
          ]
        : []),
    ],
    vazio: 'Nenhuma saída com custo no período e no recorte escolhidos.',
  }
}
