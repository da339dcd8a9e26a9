/*
 * Prints the supplier list with contact, certificate status, number of entries, amount paid and
 * amount open. papelPosicaoFornecedores counts the irregular suppliers first, because that count
 * decides both the note above the table and the highlight. The rows keep the order in which the
 * caller supplies them.
 */
import { dinheiroDoPapel, notaDoPapel } from '@/data/papel/blocos'
import { escaparHtml } from '@/data/papel/html'
import { COR_DO_QUITADO, nomeComApoio } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'

export interface PosicaoDoFornecedor {
  nome: string
  cnpj: string | null
  contato: string | null
  /**
   * Decides the status by itself; pendencias is read only when this is false, so an irregular
   * supplier needs at least one entry there for its cell to show a reason.
   */
  regular: boolean
  pendencias: readonly string[]
  pagoCentavos: number
  emAbertoCentavos: number
  lancamentos: number
}

/**
 * Each pending item is escaped before the join, so the line breaks between them remain markup
 * while the texts cannot add any.
 */
const situacao = ({ regular, pendencias }: PosicaoDoFornecedor) =>
  regular
    ? `<b style="color:${COR_DO_QUITADO}">Regular</b>`
    : `<b style="color:#dc2626">${pendencias.map(escaparHtml).join('<br>')}</b>`

/**
 * Headers and cells live in the same entry, so columns can be moved or removed without touching
 * anything else. A supplier with no contact shows a dash.
 */
const COLUNAS: ColunaDeRegistros<PosicaoDoFornecedor>[] = [
  { cabecalho: 'Fornecedor', celula: ({ nome, cnpj }) => nomeComApoio(nome, cnpj) },
  { cabecalho: 'Contato', largura: '16%', celula: ({ contato }) => escaparHtml(contato ?? '—') },
  { cabecalho: 'Situação (certidões exigidas)', largura: '24%', celula: situacao },
  { cabecalho: 'Lanç.', alinhamento: 'direita', largura: '7%', celula: ({ lancamentos }) => `${lancamentos}×` },
  { cabecalho: 'Pago', alinhamento: 'direita', largura: '12%', celula: l => dinheiroDoPapel(l.pagoCentavos) },
  { cabecalho: 'Em aberto', alinhamento: 'direita', largura: '12%', celula: l => dinheiroDoPapel(l.emAbertoCentavos) },
]

export function papelPosicaoFornecedores(
  dados: RecorteDoRelatorio & { linhas: readonly PosicaoDoFornecedor[] },
): string {
  const { linhas } = dados
  const irregulares = linhas.filter(({ regular }) => !regular).length
  // A single irregular supplier is enough to replace the green note with the warning.
  const nota = irregulares
    ? notaDoPapel(
        '<b>Fornecedor com certidão vencida ou faltando</b>: em terceirização, o passivo trabalhista do subcontratado irregular sobe a cadeia (Súmula 331 do TST). Pedir a certidão nova ANTES do próximo pagamento.',
        'atencao',
      )
    : notaDoPapel('Todos os fornecedores com documentação exigida em dia.', 'ok')
  // Spreading a count of 0 adds no property, so the hint to look at the status column appears only
  // when someone is irregular. The sum of payments starts at 0, which keeps an empty list from
  // throwing in reduce.
  return relatorioDeLista(dados, {
    relatorio: 'posicao-fornecedores',
    titulo: 'Posição de Fornecedores',
    tituloJanela: 'Fornecedores — posição',
    rodape: 'Certidões: a exigência é por fornecedor — nem todos precisam de tudo',
    destaques: [
      { rotulo: 'Fornecedores', valor: String(linhas.length) },
      {
        rotulo: 'Com pendência de certidão',
        valor: String(irregulares),
        ...(irregulares && { apoio: 'ver coluna Situação' }),
      },
      { rotulo: 'Pago no histórico', valor: dinheiroDoPapel(linhas.reduce((soma, l) => soma + l.pagoCentavos, 0)) },
    ],
    corpo: nota + tabelaDeRegistros(COLUNAS, linhas, 'Nenhum fornecedor neste recorte.'),
    linhas: linhas.length,
  })
}
