/*
 * Holds the help texts for the benefits screens as plain data, with no logic of its own. Each
 * article ties a topic to a screen through telas, adds search-like words in palavras, and breaks
 * the work into tasks with ordered steps. Some tasks also carry a picture tied to a step, or a tip
 * for a case the steps don't cover. The articles run from the value each person gets, through the
 * orders and the comparison of bought and used, to the reports and the rules of each convention.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The type checks the shape of each article, not whether its words still agree with the screens.
 * Steps quote labels such as "Gerar o arquivo" and "Gravar a apuração", so renaming one on a
 * screen means changing it here by hand. The order of passos matters twice: the user follows it,
 * and passo in fotos refers to a step by number, so inserting or removing a step may call for a
 * new number. In each picture, tela is "geral:" followed by the id of its own article; change the
 * two together. Words may repeat between articles, as "desconto do vale" does, but ids here are
 * distinct.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'beneficios-do-mes',
    titulo: 'Benefícios do mês: quanto cada pessoa recebe de vale',
    resumo: 'O vale-transporte, a refeição e a alimentação de cada pessoa, e por quê, antes de montar os pedidos.',
    palavras: ['VT', 'VR', 'VA', 'vale-transporte', 'vale-refeição', 'cartão'],
    telas: ['vt-vr'],
    tarefas: [
      {
        titulo: 'Montar os pedidos do mês',
        passos: [
          'Escolha o mês e o benefício.',
          'Resolva as pendências: cada uma diz o que falta na ficha ou na rota.',
          'Aperte "Montar o mês inteiro", confira os valores e confirme.',
          'Os pedidos aparecem em "Pedidos de benefício", para aprovar e enviar.',
        ],
        fotos: [{ tela: 'geral:beneficios-do-mes', passo: 3 }],
      },
      {
        titulo: 'Entender o valor de uma pessoa',
        passos: [
          'Busque a pessoa e abra a linha dela.',
          'Leia "A conta" e "Regra": ali estão os dias e de onde veio o valor.',
        ],
      },
    ],
  },
  {
    id: 'pedidos-de-beneficio',
    titulo: 'Pedidos de benefício: do rascunho ao cartão',
    resumo: 'Cada compra de vale, com o que falta para ela chegar ao cartão das pessoas.',
    palavras: ['operadora', 'recarga', 'compra de vale', 'pedido avulso'],
    telas: ['beneficios-pedidos'],
    tarefas: [
      {
        titulo: 'Enviar um pedido à operadora',
        passos: [
          'Abra o pedido: ele mostra o próximo passo.',
          'Depois de aprovado, aperte "Gerar o arquivo" e mande-o no site da operadora.',
          'Confira até quando pagar em "Pagar até".',
        ],
      },
      {
        titulo: 'Comprar o vale de quem entrou no meio do mês',
        passos: [
          'Abra os avisos no alto: um diz quem foi admitido, passou a receber ou voltou de um afastamento, e ficou fora dos pedidos. Aperte nele "Comprar os benefícios".',
          'Confira os dias: o pedido nunca compra o que outro já comprou.',
        ],
        fotos: [{ tela: 'geral:pedidos-de-beneficio', passo: 1 }],
        dica: 'Quem entrou por uma planilha pode não ter na ficha se recebe vales, e outro aviso diz quem é: aperte "Dar o perfil do cargo", ou "Não recebem".',
      },
    ],
  },
  {
    id: 'conta-corrente-de-beneficios',
    titulo: 'Conta corrente de benefícios: o comprado e o usado',
    resumo: 'Compara o vale comprado com os dias trabalhados. A diferença de cada pessoa vai para o pedido seguinte.',
    palavras: ['saldo do vale', 'desconto do vale', 'falta e vale'],
    telas: ['beneficios-conta-corrente'],
    tarefas: [
      {
        titulo: 'Apurar um mês',
        passos: [
          'Aperte "Apurar um mês" e escolha o mês e a empresa.',
          'Confira a diferença de cada pessoa e aperte "Gravar a apuração".',
        ],
        fotos: [{ tela: 'geral:conta-corrente-de-beneficios', passo: 1 }],
        dica: 'Quem apura é o RH. Se o ponto, uma ausência ou o valor do vale mudou depois, na manhã seguinte o mês aparece como "Desatualizada": aperte "Refazer", e os meses apurados depois dele também se refazem.',
      },
    ],
  },
  {
    id: 'relatorios-de-beneficios',
    titulo: 'Relatórios de benefícios: quanto custou e o que se usou',
    resumo: 'Custos por posto e por pessoa, divergências, pendências de cadastro e a trilha de cada mudança.',
    palavras: ['custo do vale', 'extrato do vale'],
    telas: ['beneficios-relatorios'],
    tarefas: [
      {
        titulo: 'Tirar um relatório',
        passos: [
          'Escolha o relatório, como "Custo" ou "Extrato por pessoa".',
          'Escolha o período e os filtros, e exporte.',
        ],
        fotos: [{ tela: 'geral:relatorios-de-beneficios', passo: 1 }],
      },
    ],
  },
  {
    id: 'convencoes-do-beneficio',
    titulo: 'Convenções do benefício: o vale que cada sindicato manda pagar',
    resumo: 'O valor e os dias de vale de cada convenção, e os cargos que a seguem.',
    palavras: ['valor do vale', 'acordo coletivo', 'desconto do vale'],
    telas: ['beneficios-convencoes'],
    tarefas: [
      {
        titulo: 'Pôr em uso o vale de uma convenção',
        passos: [
          'Escolha a "Convenção da tabela" e aperte "Criar rascunho".',
          'Confira cada valor no texto da convenção.',
          'Ative o rascunho: ele passa a reger o vale de quem é da categoria.',
        ],
        fotos: [{ tela: 'geral:convencoes-do-beneficio', passo: 1 }],
      },
    ],
  },
]
