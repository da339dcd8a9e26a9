/*
 * Supplies the written help for the finance screens as one constant array of plain data, with no
 * logic of its own. An entry pairs an article's title, summary and words with the screen keys in
 * `telas`, then breaks the help into tasks made of ordered steps. Tips, pictures and a list of
 * problems with their remedies are added just where an article has them. The texts describe
 * behaviour and quote labels that live in the screens themselves, so a change there has to be
 * carried over here by hand.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Each `id` is unique in the list, and a picture key is `geral:` plus that id. The keys in `telas`
 * are a separate set and may differ: `contas-a-pagar` points to `despesas`, `fluxo-de-caixa` to
 * `tesouraria`. In `fotos`, `passo` counts from 1: the `dfc` task has two steps and its picture
 * sits on `passo: 2`, the last one. Inserting or removing a step before a pictured one therefore
 * means changing that number too. Quoted words are labels as the user reads them, such as
 * "Lembrete ligado" in the reminder form, so rename both together.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'aprovacoes',
    titulo: 'Aprovações: o que espera a sua decisão',
    resumo: 'Pagamentos, compras e outros pedidos que só andam depois que você aprova ou recusa.',
    palavras: ['autorizar pagamento', 'liberar', 'recusar'],
    telas: ['aprovacoes'],
    tarefas: [
      {
        titulo: 'Aprovar ou recusar um pedido',
        passos: [
          'Abra o pedido e confira quem recebe, o valor e quem pediu.',
          'Aprove, ou recuse e escreva o motivo: quem pediu vai ler.',
        ],
        dica: 'Para aprovar vários de uma vez, marque-os na lista.',
      },
      {
        titulo: 'Deixar alguém no seu lugar nas férias',
        passos: [
          'Aperte "Ausências e substitutos".',
          'Escolha quem decide por você, o início e o fim.',
          'Aperte "Marcar a ausência".',
        ],
        fotos: [{ tela: 'geral:aprovacoes', passo: 1 }],
      },
    ],
  },
  {
    id: 'contas-a-pagar',
    titulo: 'Contas a Pagar: lançar, aprovar e pagar',
    resumo: 'Tudo o que a empresa deve, com o vencimento, de que posto é e se já pode ser pago.',
    palavras: ['boleto', 'despesa', 'pagamento', 'fornecedor', 'pix', 'baixa'],
    telas: ['despesas'],
    tarefas: [
      {
        titulo: 'Lançar uma conta',
        passos: [
          'Aperte "Nova despesa".',
          'Cole a "Linha digitável do boleto": o valor e o vencimento vêm preenchidos.',
          'Escolha o fornecedor, a categoria e onde se gastou. Para repartir entre postos, aperte "Dividir o valor".',
          'Aperte "Lançar".',
        ],
        fotos: [{ tela: 'geral:contas-a-pagar', passo: 1 }],
      },
      {
        titulo: 'Registrar um pagamento',
        passos: [
          'Ache a conta e aperte "Dar baixa".',
          'Escolha a "Conta que pagou" e confira o dia. Se o fornecedor fez um "Desconto", escreva-o.',
          'Aperte "Registrar o pagamento".',
        ],
        dica: 'Pagou errado? Nas ações da conta, escolha "Desfazer o pagamento".',
      },
    ],
    problemas: [
      {
        sintoma: 'A conta não deixa dar baixa.',
        oQueFazer: 'Ela ainda espera aprovação. Quem aprova está em "Alçadas de aprovação".',
      },
      {
        sintoma: 'Pagos todos os salários, a conta deles ainda tem um resto em aberto.',
        oQueFazer:
          'É o que se descontou das pessoas e fica na empresa, como um dano. Nas ações da conta, escolha "Abrir e editar" e baixe o "Valor" até o que já saiu.',
      },
    ],
  },
  {
    id: 'contas-fixas',
    titulo: 'Contas fixas: o que se paga todo mês',
    resumo: 'Aluguel, internet, contador: cada modelo vira uma conta a pagar quando o mês dele chega.',
    palavras: ['recorrente', 'mensalidade', 'aluguel', 'assinatura mensal'],
    telas: ['contas-fixas'],
    tarefas: [
      {
        titulo: 'Criar uma conta que se repete',
        passos: [
          'Aperte "Nova conta recorrente".',
          'Preencha a descrição, o valor e o "Dia do vencimento".',
          'Diga "A cada quantos meses" ela vem e "Até quando", se tiver fim, e salve.',
        ],
        fotos: [{ tela: 'geral:contas-fixas', passo: 1 }],
      },
      {
        titulo: 'Reajustar contas',
        passos: [
          'Marque as contas e aperte "Reajustar as escolhidas".',
          'Diga o percentual ou o valor a mais e confirme.',
        ],
      },
    ],
  },
  {
    id: 'contas-e-saldos',
    titulo: 'Contas & Saldos: onde está o dinheiro',
    resumo: 'As contas dos bancos, os cartões e os caixas, com o saldo de cada um.',
    palavras: ['banco', 'caixa', 'transferência', 'open finance', 'dinheiro'],
    telas: ['contas-bancarias'],
    tarefas: [
      {
        titulo: 'Cadastrar uma conta',
        passos: [
          'Aperte "Nova conta".',
          'Escolha o "Tipo" e a "Empresa", e diga o "Saldo" e o "Dia do saldo".',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:contas-e-saldos', passo: 1 }],
      },
      {
        titulo: 'Passar dinheiro de uma conta para outra',
        passos: ['Aperte "Transferir".', 'Escolha as duas contas e o valor, e confirme.'],
      },
      {
        titulo: 'Conferir o dinheiro de um caixa',
        passos: [
          'No caixa, aperte "Ver o caixa" e depois "Contar o dinheiro".',
          'Diga "Quanto há na gaveta". Uma diferença grande espera a aprovação de outra pessoa.',
        ],
      },
    ],
  },
  {
    id: 'conciliacao',
    titulo: 'Conciliação bancária: o extrato ao lado do sistema',
    resumo: 'Para cada linha do extrato, o sistema sugere a conta ou a fatura que ela paga.',
    palavras: ['extrato', 'OFX', 'conferir banco', 'baixa automática'],
    telas: ['conciliacao'],
    tarefas: [
      {
        titulo: 'Conciliar um extrato',
        passos: [
          'No site do banco, baixe o extrato em OFX.',
          'Aperte "Importar extrato", escolha o arquivo e aperte "Guardar e conciliar".',
          'Em cada linha, confira a sugestão do sistema e aceite, ou escolha outra.',
          'No fim, confira o saldo do banco e aperte "Usar este saldo".',
        ],
        fotos: [{ tela: 'geral:conciliacao', passo: 2 }],
        dica: 'Não faz mal importar dias repetidos: nenhuma linha entra duas vezes.',
      },
    ],
  },
  {
    id: 'mutuos',
    titulo: 'Mútuo entre empresas: quem deve a quem no grupo',
    resumo: 'O dinheiro que passou de uma empresa do grupo para outra, e o saldo entre elas.',
    palavras: ['empréstimo', 'grupo de empresas'],
    telas: ['mutuos'],
    tarefas: [
      {
        titulo: 'Ver o que uma empresa deve à outra',
        passos: [
          'Abra o par de empresas: cada movimento diz quem pôs o dinheiro.',
          'Em "Contrato entre as empresas", anote a taxa e o prazo combinados.',
        ],
        fotos: [{ tela: 'geral:mutuos', passo: 2 }],
      },
    ],
  },
  {
    id: 'compras',
    titulo: 'Compras: cotar, aprovar, pedir e receber',
    resumo: 'Cada compra, da requisição à entrega. O que se recebe vira uma conta a pagar.',
    palavras: ['requisição', 'cotação', 'ordem de compra', 'pedido ao fornecedor'],
    telas: ['compras'],
    tarefas: [
      {
        titulo: 'Pedir uma compra',
        passos: [
          'Aperte "Nova requisição".',
          'Descreva os itens e a quantidade, e diga para que posto é.',
          'Aperte "Salvar a requisição".',
        ],
        fotos: [{ tela: 'geral:compras', passo: 1 }],
      },
      {
        titulo: 'Cotar e receber',
        passos: [
          'Abra o pedido e aperte "Registrar cotação" para cada fornecedor.',
          'Em "Cotações", aperte "Escolher" na melhor. O pedido segue para aprovação.',
          'Quando chegar, aperte "Receber entrega" e confira o que veio.',
        ],
        dica: 'Se chegou só uma parte, acerte a conta dela pela nota do fornecedor: a entrega seguinte cobra só o que sobra.',
      },
    ],
  },
  {
    id: 'fornecedores',
    titulo: 'Fornecedores: de quem se compra e como se paga',
    resumo: 'Os dados para pagamento de cada fornecedor e as certidões dele.',
    palavras: ['chave pix do fornecedor', 'certidão', 'CND'],
    telas: ['fornecedores'],
    tarefas: [
      {
        titulo: 'Cadastrar um fornecedor',
        passos: [
          'Aperte "Novo fornecedor" e preencha a "Razão social" e o CNPJ ou CPF.',
          'Em "Como pagar", preencha a "Chave PIX" ou a conta do banco.',
          'Aperte "Salvar o fornecedor".',
        ],
        fotos: [{ tela: 'geral:fornecedores', passo: 1 }],
      },
    ],
  },
  {
    id: 'alcadas',
    titulo: 'Alçadas de aprovação: quem libera cada valor',
    resumo: 'Diz, pelo valor, quem precisa aprovar um pagamento ou uma compra.',
    palavras: ['limite de aprovação', 'autorização', 'quem aprova'],
    telas: ['alcadas'],
    tarefas: [
      {
        titulo: 'Dizer quem aprova',
        passos: [
          'Aperte "Acrescentar faixa" e diga até que valor ela vai e quem libera.',
          'Teste no "Simulador: quem aprova uma conta assim?".',
          'Aperte "Gravar as alçadas" e escreva por que mudou.',
        ],
        fotos: [{ tela: 'geral:alcadas', passo: 1 }],
        dica: 'Com uma faixa só que seja, toda conta passa a precisar de aprovação, também as que já estavam abertas.',
      },
    ],
  },
  {
    id: 'historico-de-aprovacoes',
    titulo: 'Histórico de aprovações: quem decidiu o quê',
    resumo: 'Cada decisão, com o motivo, o dia e quanto tempo o pedido esperou.',
    palavras: ['quem aprovou', 'quem recusou'],
    telas: ['aprovacoes-historico'],
    tarefas: [
      {
        titulo: 'Achar quem aprovou um pagamento',
        passos: ['Escolha o período e busque pelo pedido ou pela pessoa.', 'Aperte "Imprimir" para levar ao papel.'],
        fotos: [{ tela: 'geral:historico-de-aprovacoes', passo: 2 }],
      },
    ],
  },
  {
    id: 'lancamentos-excluidos',
    titulo: 'Lançamentos excluídos: trazer de volta',
    resumo: 'As contas e as faturas que alguém excluiu. Daqui elas voltam, ou se apagam de vez.',
    palavras: ['lixeira', 'restaurar', 'apaguei sem querer'],
    telas: ['lancamentos-excluidos'],
    tarefas: [
      {
        titulo: 'Restaurar uma conta excluída',
        passos: ['Ache o lançamento e aperte "Restaurar".', 'Escreva o motivo. Ele volta à lista de onde saiu.'],
        fotos: [{ tela: 'geral:lancamentos-excluidos', passo: 1 }],
      },
    ],
  },
  {
    id: 'despesa-de-campo',
    titulo: 'Despesa de campo: pedir o dinheiro de volta',
    resumo: 'Gastou do próprio bolso a serviço? Mande a foto do comprovante para ser reembolsado.',
    palavras: ['reembolso', 'nota de gasto', 'comprovante'],
    telas: ['despesa-campo'],
    tarefas: [
      {
        titulo: 'Pedir um reembolso',
        passos: [
          'Escolha o "Tipo de gasto", o valor e o dia.',
          'Fotografe o comprovante.',
          'Aperte "Enviar para o financeiro". Sem sinal, o pedido sai quando a internet voltar.',
        ],
        fotos: [{ tela: 'geral:despesa-de-campo', passo: 1 }],
      },
    ],
  },
  {
    id: 'painel-financeiro',
    titulo: 'Painel Financeiro: o mês numa tela',
    resumo: 'O resultado, o caixa, o orçamento e o que falta para entregar o mês ao contador.',
    palavras: ['fechar o mês', 'pacote do contador', 'resumo executivo'],
    telas: ['painel-financeiro'],
    tarefas: [
      {
        titulo: 'Fechar o mês e entregar ao contador',
        passos: [
          'Leia o "Checkup do financeiro" e resolva o que ele aponta.',
          'Em "Fechamento e pacote do contador", aperte "Baixar o pacote" e depois "Fechar".',
        ],
        fotos: [{ tela: 'geral:painel-financeiro', passo: 1 }],
      },
    ],
  },
  {
    id: 'fluxo-de-caixa',
    titulo: 'Fluxo de caixa: vai faltar dinheiro?',
    resumo: 'O que entra e o que sai nos próximos dias, com a folha e os impostos estimados.',
    palavras: ['projeção', 'previsão de caixa', 'saldo futuro', 'reserva'],
    telas: ['tesouraria'],
    tarefas: [
      {
        titulo: 'Ver o dia do aperto',
        passos: [
          'Escolha o horizonte e veja o "Menor saldo" e o dia dele.',
          'Aperte "Ensaiar pagamentos" para ver o que acontece se uma conta for adiada. Nada muda de verdade.',
        ],
        fotos: [{ tela: 'geral:fluxo-de-caixa', passo: 1 }],
      },
      {
        titulo: 'Ser avisado quando o caixa ficar baixo',
        passos: ['Preencha a "Reserva mínima".', 'Em "Aviso por e-mail", diga quem recebe e aperte "Salvar o aviso".'],
      },
    ],
  },
  {
    id: 'dre',
    titulo: 'DRE: a empresa ganhou dinheiro?',
    resumo: 'A receita, os custos e o resultado, cada valor no mês a que pertence.',
    palavras: ['lucro', 'prejuízo', 'resultado', 'margem do cliente'],
    telas: ['dre'],
    tarefas: [
      {
        titulo: 'Ver que cliente dá lucro',
        passos: [
          'Escolha o período e vá a "Análises".',
          'Em "Margens", escolha "Por cliente", "Por contrato" ou "Por posto".',
        ],
        fotos: [{ tela: 'geral:dre', passo: 1 }],
        dica: 'Qualquer valor do demonstrativo se abre: aparecem os lançamentos que o formam.',
      },
    ],
  },
  {
    id: 'dfc',
    titulo: 'DFC: o dinheiro que entrou e saiu',
    resumo: 'O dinheiro de verdade, no dia em que andou. Tem de bater com o extrato.',
    palavras: ['caixa realizado', 'entradas e saídas'],
    telas: ['dfc'],
    tarefas: [
      {
        titulo: 'Ver para onde foi o dinheiro',
        passos: ['Escolha o período.', 'Em "Resumo e gráfico", veja as entradas e as saídas de cada mês.'],
        fotos: [{ tela: 'geral:dfc', passo: 2 }],
      },
    ],
  },
  {
    id: 'orcamento',
    titulo: 'Orçamento: quanto se pode gastar',
    resumo: 'O teto de cada categoria no mês, quanto já se gastou, e os limites de cada cliente, posto ou setor.',
    palavras: ['teto de gastos', 'limite', 'meta de receita'],
    telas: ['orcamento'],
    tarefas: [
      {
        titulo: 'Dar um teto a uma categoria',
        passos: ['Em "Categorias", digite o valor do mês.', 'Salve só neste mês, ou aperte "Salvar no ano todo".'],
        fotos: [{ tela: 'geral:orcamento', passo: 1 }],
      },
      {
        titulo: 'Limitar o gasto de um posto',
        passos: [
          'Em "Limites de gasto", aperte "Novo limite" e escolha o que vigiar.',
          'Diga o teto e o que acontece quando passar: "Só avisar" ou "Pedir aprovação".',
        ],
      },
    ],
  },
  {
    id: 'plano-de-contas',
    titulo: 'Plano de contas e centros de custo: como se classifica',
    resumo: 'A categoria diz com o que se gastou; o posto ou o centro de custo diz onde.',
    palavras: ['categoria de despesa', 'centro de custo', 'setor'],
    telas: ['plano-contas'],
    tarefas: [
      {
        titulo: 'Criar uma categoria ou um centro de custo',
        passos: [
          'Em "Plano de contas", aperte "Nova categoria" e escolha o "Grupo" dela.',
          'Para um centro, vá a "Centros de custo" e aperte "Novo centro".',
        ],
        fotos: [{ tela: 'geral:plano-de-contas', passo: 1 }],
        dica: 'Mudar o nome vale também para o que já foi lançado.',
      },
    ],
  },
  {
    id: 'relatorios-financeiros',
    titulo: 'Relatórios financeiros: prazos, curva ABC e extratos',
    resumo: 'Quanto os clientes demoram a pagar, quem pesa mais e o extrato de cada um, para imprimir ou exportar.',
    palavras: ['prazo médio', 'curva ABC', 'extrato do cliente', 'extrato do fornecedor'],
    telas: ['relatorios-financeiros'],
    tarefas: [
      {
        titulo: 'Tirar o extrato de um cliente',
        passos: ['Escolha "Extrato" e depois o cliente e o período.', 'Aperte "Imprimir / PDF".'],
        fotos: [{ tela: 'geral:relatorios-financeiros', passo: 1 }],
      },
    ],
  },
  {
    id: 'central-de-relatorios',
    titulo: 'Central de Relatórios: levar os dados para uma planilha',
    resumo: 'Exporta as contas a pagar e a receber num arquivo que abre no Excel.',
    palavras: ['excel', 'csv', 'exportar', 'contabilidade'],
    telas: ['relatorios'],
    tarefas: [
      {
        titulo: 'Exportar para o Excel',
        passos: ['Escolha a empresa no alto da página.', 'Aperte o botão do que você quer exportar.'],
      },
    ],
  },
  {
    id: 'alertas-do-financeiro',
    titulo: 'Alertas do Financeiro: quem é lembrado do quê',
    resumo: 'O lembrete diário da conciliação, e onde se ajustam os outros alertas.',
    palavras: ['lembrete do extrato', 'aviso'],
    telas: ['alertas-financeiro'],
    tarefas: [
      {
        titulo: 'Mudar o lembrete da conciliação',
        passos: [
          'Ligue "Lembrete ligado" e diga a partir de que hora ele vem.',
          'Escolha quem recebe e por onde, e salve.',
        ],
        fotos: [{ tela: 'geral:alertas-do-financeiro', passo: 1 }],
      },
    ],
  },
]
