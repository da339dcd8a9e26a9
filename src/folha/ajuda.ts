/*
 * Holds the help texts for the payroll screens as plain data, with no logic of its own. Each
 * article names the screens it belongs to and the search words that lead to it, then explains
 * tasks step by step; symptoms with their remedies and short questions are added where they help.
 * The texts describe rules that the calculation code applies, so a change in behaviour there may
 * need a change in wording here.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Words in double quotes inside the steps are the labels the user is told to look for, so renaming
 * a button or tab means updating them here. An article's id need not equal its screen:
 * 'parametros-dp' points to 'beneficios'. The advice on the new year's minimum wage mirrors the
 * calculation, which ignores a table from another year and puts the company's typed value ahead of
 * the legal one. That is why the tip asks to erase the typed value later: while it is filled in,
 * the legal table is not consulted.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'prefolha',
    titulo: 'Pré-folha: conferir e fechar o mês',
    resumo:
      'A conta da folha de cada pessoa, feita com o ponto, a escala, as férias e os lançamentos do mês. Fechar congela os valores.',
    palavras: ['salário', 'folha de pagamento', 'fechar a folha', 'hora extra', 'desconto', 'adiantamento', 'vale'],
    telas: ['prefolha'],
    tarefas: [
      {
        titulo: 'Fechar a folha do mês',
        passos: [
          'Escolha a empresa e o mês.',
          'Abra o "Checkup da folha": o que impede o fechamento vem primeiro.',
          'Em "Pessoas", aperte um nome para ver como cada valor foi calculado.',
          'Aperte "Fechar a competência", diga o dia do pagamento e confirme em "Fechar com esta data".',
        ],
        fotos: [{ tela: 'geral:prefolha', passo: 2 }],
        dica: 'Feche depois do último dia: o que mudar no ponto depois disso vira diferença a rever.',
      },
      {
        titulo: 'Lançar um prêmio, um reembolso ou um desconto',
        passos: [
          'Escolha "Lançamentos" e aperte "Novo lançamento".',
          'Escolha a pessoa e o tipo, e diga o valor.',
          'Confirme. O valor entra na conta da pessoa na mesma hora.',
        ],
        dica: 'Para muita gente de uma vez, use "Lançar em lote".',
      },
      {
        titulo: 'Corrigir a folha depois de fechada',
        passos: [
          'Se ainda não foi paga, aperte "Reabrir a competência" e escreva o motivo.',
          'Se já foi paga, não reabra: "Pagar numa folha complementar" paga só a diferença.',
        ],
      },
      {
        titulo: 'Corrigir o adiantamento de uma pessoa depois de pago',
        passos: [
          'Escolha "Adiantamento", aperte "Reabrir o adiantamento" e escreva o motivo.',
          'Deixe "Só as pessoas marcadas" e marque a pessoa.',
          'Aperte "Fechar o adiantamento". Os outros ficam com o que receberam.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'O valor de uma pessoa parece errado.',
        oQueFazer:
          'Abra a pessoa e leia "Como este valor foi calculado". Quase sempre falta uma batida, ou o salário da ficha mudou.',
      },
      {
        sintoma: 'Ao fechar, leio que alguém já foi pago por outra empresa.',
        oQueFazer:
          'A pessoa mudou de empresa depois de receber. Se o aviso diz que ela fica fora desta folha, aperte "Fechar com as ressalvas": os outros são pagos. Se diz que esta folha a paga outra vez, volte e fale antes com quem cuida da outra empresa.',
      },
      {
        sintoma: 'A folha levou um desconto que já tinha acabado.',
        oQueFazer:
          'Na ficha, em "Descontos de todo mês", marque "Encerrado" e diga a partir de que mês. Depois, na Pré-folha do mês aberto, abra os avisos e aperte "Rever" no mês pago: o valor a devolver está lá.',
      },
    ],
  },
  {
    id: 'fechamento-da-folha',
    titulo: 'Fechamento da folha: o que foi pago e o que vai ao governo',
    resumo: 'Os meses fechados, com os valores congelados, e os passos do eSocial, da DCTFWeb e do FGTS.',
    palavras: ['guia', 'DCTFWeb', 'FGTS Digital', 'S-1200', 'S-1299', 'competência'],
    telas: ['fechamento-folha'],
    tarefas: [
      {
        titulo: 'Mandar a folha ao governo',
        passos: [
          'Escolha o mês, abra a empresa e vá a "Governo".',
          'Siga "Os passos do mês", de cima para baixo. O que pede atenção tem ao lado "Corrigir".',
          'No fim, confira os valores das guias em "DCTFWeb (previdência e IRRF)" e "FGTS Digital".',
        ],
        fotos: [{ tela: 'geral:fechamento-da-folha', passo: 1 }],
      },
      {
        titulo: 'Ver o que foi pago a uma pessoa',
        passos: [
          'Abra a empresa e, em "Folha", busque a pessoa.',
          'Aperte o nome: aparece a conta, como foi congelada.',
        ],
      },
    ],
  },
  {
    id: 'parametros-dp',
    titulo: 'Parâmetros DP: as regras da folha e do ponto',
    resumo:
      'O que a empresa inteira segue: adicionais, horas extras, dias de pagamento, tolerâncias do ponto, feriados e avisos de prazo.',
    palavras: ['adicional noturno', 'feriado', 'tolerância', 'dia de pagamento', 'salário-família'],
    telas: ['beneficios'],
    tarefas: [
      {
        titulo: 'Escolher o dia do pagamento',
        passos: [
          'Vá a "Dias de pagamento" e aperte "Mudar os dias" na empresa.',
          'Diga o dia do salário e desde que folha ele vale.',
          'Aperte "Usar estes dias" e salve.',
        ],
      },
      {
        titulo: 'Pôr o salário mínimo do ano novo, se o sistema ainda não o tem',
        passos: [
          'Em "Insalubridade e periculosidade", preencha "Salário mínimo" e aperte "Salvar".',
          'Diga que mudou a partir de janeiro: dezembro, se alguém o refizer, fica com o dele.',
        ],
        dica: 'A Pré-folha avisa quando o da lei chega ao sistema: apague então o que digitou.',
      },
      {
        titulo: 'Incluir um feriado',
        passos: [
          'Vá a "Ponto e feriados".',
          'Os da sua cidade aparecem em "Feriados dos lugares". Para outro, preencha o dia e o "Nome do feriado".',
          'Aperte "Incluir o feriado" e salve.',
        ],
        fotos: [{ tela: 'geral:parametros-dp', passo: 1 }],
      },
    ],
    perguntas: [
      {
        pergunta: 'Mudar uma regra muda os meses já fechados?',
        resposta: 'Não. Os valores de um mês fechado ficam como foram pagos.',
      },
    ],
  },
  {
    id: 'contracheques',
    titulo: 'Contracheques: imprimir e publicar',
    resumo: 'Os contracheques do mês, para imprimir ou publicar no portal, e quem já abriu o seu.',
    palavras: ['holerite', 'recibo de pagamento', 'comprovante de salário'],
    telas: ['contracheques'],
    tarefas: [
      {
        titulo: 'Publicar os contracheques do mês',
        passos: [
          'Em "Do mês", escolha o que entregar e o mês.',
          'Confira a lista e aperte "Publicar".',
          'Cada pessoa vê só o seu, no aplicativo e no portal. Para ver quem ainda não abriu, ponha "Entrega" em "Publicado".',
        ],
        fotos: [{ tela: 'geral:contracheques', passo: 1 }],
        dica: 'Só se publica o que foi fechado.',
      },
      {
        titulo: 'Trazer contracheques de outro sistema',
        passos: [
          'Vá a "Importar" e aperte "Escolher arquivos".',
          'Confira quem entra, e por que alguém fica de fora.',
          'Aperte "Gravar e publicar", ou "Só gravar" para publicar depois.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'Como provo que a pessoa recebeu o contracheque?',
        resposta:
          'Aperte "Ver" na linha dela. Em "Respondido no portal" está cada contracheque que ela conferiu, com o dia e a hora, também o que depois deu lugar a outro. Aperte "Imprimir": sai com a resposta no lugar da assinatura.',
      },
    ],
  },
]
