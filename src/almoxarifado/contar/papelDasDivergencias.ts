/*
 * Turns a count into the printable divergence report, as plain data with no HTML. Lines without a
 * number are set aside first; the summary and the rows then work on the same counted lines, so
 * their figures agree. Whether the reader may see money decides the value column, the total and
 * the note about cost together. The result is ready for the list printer, which escapes and lays
 * out the text.
 */
import { compararTexto } from '@/data/texto/basico'
import { dataHoraDoAlmox, dinheiroDoAlmox } from '../itens/textosDoItem'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { formatarQuantidade } from '../saldos/quantidades'
import type { ContagemDoAlmoxarifado, ItemDoAlmoxarifado, LocalDoAlmoxarifado } from '../tiposDoMaterial'
import { type CustoDoItem, estaContada, progressoDaContagem, resumoDasDiferencas, valorDaDiferenca } from './contagens'
import type { PapelDeLista } from './papelDeLista'

/** "+2", "−1" ou "0", com o sinal de menos, e não o hífen. */
export const comSinal = (delta: number): string => {
  const sinal = delta > 0 ? '+' : '−'
  // `Math.abs` removes the number's own sign so that just the chosen one is printed: −2 becomes
  // "−" followed by "2". The sign picked for zero is discarded here.
  return (delta === 0 ? '' : sinal) + formatarQuantidade(Math.abs(delta))
}

interface ParaOPapel {
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>
  locais: readonly LocalDoAlmoxarifado[]
  veValores: boolean
  custoDoItem: CustoDoItem
}

/**
 * A dash means the cost is unknown, which is different from a difference worth zero.
 */
const dinheiro = (centavos: number | null): string => (centavos === null ? '—' : dinheiroDoAlmox(centavos))

export function papelDasDivergencias(
  contagem: ContagemDoAlmoxarifado,
  { itensPorId, locais, veValores, custoDoItem }: ParaOPapel,
): PapelDeLista {
  // Counts may come without `contaram` or `ajustes`; empty lists let the texts below be built
  // without further checks.
  const { numero, escopo, localId, quando, abertaPor, concluida, contaram = [], ajustes = [] } = contagem
  const contadas = contagem.linhas.filter(estaContada)
  const { total } = progressoDaContagem(contagem.linhas)
  const { comDiferenca, valorCentavos } = resumoDasDiferencas(contadas, custoDoItem)
  // The truthiness test drops both a zero and a missing delta. `filter` returns a new array, so
  // sorting it leaves the count's own lines in their order.
  const diferentes = contadas.filter(({ delta }) => delta).sort((a, b) => compararTexto(a.nome, b.nome))
  // With four lines and three counted, this is 1, and the note at the foot of the report mentions
  // it.
  const naoContadas = total - contadas.length
  // Gives one entry or none, to be spread into the list. The value is computed even when it is not
  // used, hence the `?.` in the reason text.
  const com = (dado: boolean, rotulo: string, valor: string) => (dado ? [{ rotulo, valor }] : [])
  // Headings, rows and total must keep the same number of cells: seven with money, six without.
  // The total sums known costs alone: with −300 cents on one line and an unknown cost on another,
  // it shows −300.
  return {
    titulo: 'Relatório de divergências do inventário',
    identificacao: numero,
    nomeDoArquivo: `divergencias-${numero}`,
    dados: [
      { rotulo: 'Almoxarifado', valor: nomeDoAlmoxarifado(localId, locais) },
      { rotulo: 'O que foi contado', valor: escopo },
      {
        rotulo: ajustes.length > 1 ? 'Ajustes gerados' : 'Ajuste gerado',
        valor: ajustes.map(ajuste => ajuste.numero).join(', ') || 'nenhum (sem diferenças)',
      },
      { rotulo: 'Aberta', valor: `${dataHoraDoAlmox(quando)} por ${abertaPor?.nome || '—'}` },
      {
        rotulo: 'Concluída',
        valor: concluida ? `${dataHoraDoAlmox(concluida.em)} por ${concluida.porNome || '—'}` : '—',
      },
      ...com(contaram.length > 0, 'Contaram', contaram.map(({ nome }) => nome).join(', ')),
      ...com(
        concluida?.motivoDaPropriaContagem !== undefined,
        'Concluída por quem também contou',
        `Administrador — motivo: ${concluida?.motivoDaPropriaContagem || '—'}`,
      ),
      { rotulo: 'Linhas', valor: `${contadas.length} contadas de ${total} · ${comDiferenca} com diferença` },
    ],
    colunas: [
      { titulo: 'Item' },
      { titulo: 'Código' },
      { titulo: 'Tamanho' },
      { titulo: 'Esperado', direita: true },
      { titulo: 'Contado', direita: true },
      { titulo: 'Diferença', direita: true },
      ...(veValores ? [{ titulo: 'Valor', direita: true }] : []),
    ],
    linhas: diferentes.map(linha => [
      linha.nome,
      itensPorId.get(linha.itemId)?.codigo ?? '',
      linha.tamanho || '—',
      formatarQuantidade(linha.esperado),
      formatarQuantidade(linha.contado),
      comSinal(linha.delta ?? 0),
      ...(veValores ? [dinheiro(valorDaDiferenca(linha, custoDoItem))] : []),
    ]),
    total: veValores && valorCentavos !== null ? ['Total', '', '', '', '', '', dinheiroDoAlmox(valorCentavos)] : null,
    observacao: [
      'Esperado = saldo do sistema na hora da contagem; a contagem foi cega. Diferença positiva é sobra (entrou no ajuste); negativa é falta.',
      naoContadas > 0 && `${naoContadas} linha(s) não foram contadas e ficaram fora do ajuste.`,
      veValores && 'Valor pelo custo médio atual de cada item.',
    ]
      .filter(Boolean)
      .join(' '),
    rubricas: ['Responsável pela contagem', 'Conferido por'],
  }
}
