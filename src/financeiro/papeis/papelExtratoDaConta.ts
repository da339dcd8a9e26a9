/*
 * Prints the movements the system holds for one account in a period, with the totals of money in
 * and out. papelExtratoDaConta sorts the movements by date, lays them out through COLUNAS, adds
 * the notes that apply and passes the joined blocks to relatorioDeLista. The two totals come ready
 * in the extract and are not summed again from the rows.
 */
import type { Periodo } from '@/data/calendario/dias'
import { dataDoPapel, dinheiroDoPapel, notaDoPapel } from '@/data/papel/blocos'
import { aDireita, CORES, naCor } from '@/data/papel/celulas'
import { escaparHtml, negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { ExtratoDaConta } from '../contas/extratoDoSistema'

/**
 * The sign and the colour come from tipo, not from the number, so valorCentavos is expected
 * without a sign. Whatever is not an "entrada" prints in red with a minus.
 */
const COLUNAS: ColunaDeRegistros<ExtratoDaConta['movimentos'][number]>[] = [
  { cabecalho: 'Data', largura: '14%', celula: ({ data }) => dataDoPapel(data) },
  {
    cabecalho: 'Movimento',
    // The description is escaped before the grey transfer mark is appended; escaping the joined
    // text would print the mark's tags as plain text.
    celula: ({ descricao, origem }) =>
      escaparHtml(descricao) + (origem === 'transferencia' ? ` ${naCor(CORES.cinza, '(transferência)')}` : ''),
  },
  aDireita('Valor', '18%', ({ tipo, valorCentavos }) =>
    tipo === 'entrada'
      ? naCor(CORES.verde, negrito(`+${dinheiroDoPapel(valorCentavos)}`))
      : naCor(CORES.vermelho, negrito(`−${dinheiroDoPapel(valorCentavos)}`)),
  ),
]

export function papelExtratoDaConta(
  dados: Periodo & {
    extrato: ExtratoDaConta
    contaApelido: string
    marca: MarcaDoPapel
    /**
     * Null, undefined and an empty string all leave this warning out.
     */
    avisoDosEventos?: string | null | undefined
  },
): string {
  const { extrato, contaApelido, de, ate, marca, avisoDosEventos } = dados
  const { movimentos, semConta } = extrato
  // toSorted returns a new array, so the caller's extract keeps its order, and movements of the
  // same day stay in the order they came. Dates are compared as text, which is chronological only
  // when the year comes first.
  const blocos = [
    movimentos.length
      ? tabelaDeRegistros(
          COLUNAS,
          movimentos.toSorted((a, b) => a.data.localeCompare(b.data)),
          '',
        )
      : notaDoPapel('Nenhuma baixa carimbada nesta conta no período.'),
    semConta > 0 &&
      notaDoPapel(
        `<b>${semConta} baixa(s) no período sem conta informada</b> — enquanto existirem, esta lista não é o filme completo.`,
        'atencao',
      ),
    avisoDosEventos && notaDoPapel(avisoDosEventos, 'atencao'),
    notaDoPapel('Este é o lado do SISTEMA. A prova contra o lado do banco é a Conciliação, com o OFX.'),
  ]
  // The filter line is built here from de and ate. The filter on blocos is needed because a
  // condition that fails leaves false in the list, and join would print that word.
  return relatorioDeLista(
    { marca, filtros: [`Período: ${dataDoPapel(de)} a ${dataDoPapel(ate)}`] },
    {
      relatorio: 'extrato-conta',
      titulo: 'Extrato da conta · Sistema',
      tituloJanela: `Extrato — ${contaApelido}`,
      identificacao: contaApelido,
      destaques: [
        { rotulo: 'Conta', valor: contaApelido },
        { rotulo: 'Entradas', valor: dinheiroDoPapel(extrato.entradasCentavos) },
        { rotulo: 'Saídas', valor: dinheiroDoPapel(extrato.saidasCentavos) },
      ],
      corpo: blocos.filter(Boolean).join(''),
      linhas: movimentos.length,
    },
  )
}
