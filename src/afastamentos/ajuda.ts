/*
 * Holds the help articles on vacations, absences, certificates, health registers and the 13th
 * salary, as plain data with no logic. Each article is tied by `telas` to the screen it explains,
 * and its tasks are lists of steps to be followed in the order written. Photos, tips, questions
 * and problems are optional and appear only where there is something to say. The `Artigo` type
 * checks the shape, but nothing here checks that the sentences still match the screens.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The words in quotes repeat labels of buttons and fields, so a label renamed on a screen has to
 * be changed here too. The `id` need not equal the screen name: 'ausencias' explains
 * 'ocorrencias', and 'cadastros-de-saude' explains 'cadastros-saude'. The photos, where there are
 * any, take 'geral:' plus the article's `id`, so renaming an `id` calls for a look at its photo.
 * Figures such as the 16th day, the 60 days between certificates and the two 13th salary deadlines
 * are typed text: they do not follow the constants used in the calculations.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'ferias',
    titulo: 'Férias: programar, avisar e pagar',
    resumo:
      'Mostra quem está de férias, quem vai sair e quem está perto do limite da lei. Ao lançar, a escala abre a vaga e a conta do recibo é feita sozinha.',
    palavras: ['descanso', 'período aquisitivo', 'abono', 'vender férias', 'férias vencidas'],
    telas: ['ferias'],
    tarefas: [
      {
        titulo: 'Dar férias a uma pessoa',
        passos: [
          'Busque a pessoa pelo nome e aperte "Lançar".',
          'Preencha o "Primeiro dia" e os "Dias de descanso".',
          'Se ela vende parte das férias, diga quantos em "Dias vendidos".',
          'Aperte "Lançar férias". O aviso diz até quando pagar.',
        ],
        fotos: [{ tela: 'geral:ferias', passo: 1 }],
        dica: 'As férias não começam nos dois dias antes de um feriado ou da folga da pessoa. O sistema avisa, e "Liberar com motivo" registra a exceção.',
      },
      {
        titulo: 'Programar férias de várias pessoas',
        passos: [
          'Marque as pessoas na lista.',
          'Aperte "Programar em lote" e diga o primeiro dia.',
          'Confira quem fica de fora, e por quê, e confirme.',
        ],
      },
      {
        titulo: 'Registrar o pagamento das férias',
        passos: [
          'Na ficha da pessoa, abra a aba "Férias" e aperte "Marcar como paga".',
          'Diga o dia em que o dinheiro saiu, confira os valores e aperte "Registrar o pagamento". O recibo vai ao portal da pessoa.',
        ],
        dica: 'Se a conta mudou desde a "Prévia do recibo" impressa, o sistema pergunta por qual das duas se pagou. Errou o dia? "Corrigir o dia" muda só ele. "Desfazer o pagamento" vale enquanto a folha do mês não fechou com elas pagas. Para mudar de mês férias já pagas, desfaça o pagamento, cancele-as e lance as novas: elas dizem quanto já saiu.',
      },
      {
        titulo: 'Cancelar férias',
        passos: [
          'Em "Programadas", ache a pessoa e aperte "Cancelar".',
          'Confirme em "Cancelar as férias". Os dias voltam à escala.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'E as férias que a pessoa tirou antes de estar neste sistema?',
        resposta:
          'Diga na aba "Férias" da ficha, em "Férias em aberto desde", o começo do primeiro ano de trabalho de que ainda havia dias por tirar. Para muitas pessoas, importe a planilha com essa coluna.',
      },
      {
        pergunta: 'O que acontece com quem passa do limite?',
        resposta: 'A empresa paga aquelas férias em dobro. Por isso "Perto do limite" vem primeiro.',
      },
      {
        pergunta: 'E se chegar um aumento ou uma hora extra depois de pagas as férias?',
        resposta:
          'A folha do mês das férias paga a diferença sozinha. Se ela já fechou, a diferença aparece em "Corrigir sem reabrir", na Pré-folha.',
      },
    ],
  },
  {
    id: 'ausencias',
    titulo: 'Ausências: faltas, licenças e atrasos',
    resumo: 'Todos os dias em que alguém não trabalhou, com o motivo. A folha, a escala e os benefícios leem daqui.',
    palavras: ['falta', 'licença', 'afastamento', 'atraso', 'não veio trabalhar'],
    telas: ['ocorrencias'],
    tarefas: [
      {
        titulo: 'Registrar uma falta ou uma licença',
        passos: [
          'Aperte "Nova ausência" e escolha a pessoa.',
          'Escolha o "Motivo": é ele que diz se o dia é pago.',
          'Diga o primeiro dia, que vem com o de hoje, e o último. Para algumas horas, marque "Só uma parte do dia".',
          'Anexe o comprovante, se houver, e aperte "Registrar".',
        ],
        fotos: [{ tela: 'geral:ausencias', passo: 1 }],
        dica: 'A vaga que a pessoa deixou aparece na Agenda da Escala, para alguém cobrir.',
      },
    ],
    problemas: [
      {
        sintoma: 'A folha do mês já fechou e a falta é daquele mês.',
        oQueFazer: 'Pode registrar: o sistema avisa, e a diferença entra na folha seguinte.',
      },
    ],
  },
  {
    id: 'atestados',
    titulo: 'Atestados: receber, conferir e aceitar',
    resumo: 'Os atestados que as pessoas entregaram, os que falta conferir e os que passam ao INSS.',
    palavras: ['atestado médico', 'doença', 'CID', 'INSS', 'perícia'],
    telas: ['atestados'],
    tarefas: [
      {
        titulo: 'Lançar um atestado',
        passos: [
          'Aperte "Registrar atestado" e escolha a pessoa.',
          'Escolha o "Motivo", como "Atestado médico".',
          'Preencha os dias e quem assinou. O "CID" só o Admin e o RH veem.',
          'Anexe a foto do papel e aperte "Registrar".',
        ],
        fotos: [{ tela: 'geral:atestados', passo: 1 }],
      },
      {
        titulo: 'Aceitar ou recusar um atestado que espera conferência',
        passos: [
          'Abra o atestado que está a conferir.',
          'Veja "O que o sistema notou": atestados colados a folgas ou feriados, muitos do mesmo profissional, papel com data posterior.',
          'Aperte "Aceitar" ou "Recusar". Recusado, o ponto deixa de abonar esses dias.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'Quando o INSS passa a pagar?',
        resposta:
          'A partir do 16º dia. Atestados da mesma doença com menos de 60 dias entre eles se somam. A linha dos afastamentos pelo INSS, acima da lista, abre o prazo do pedido.',
      },
      {
        pergunta: 'E se a pessoa voltar antes de o atestado acabar?',
        resposta:
          'Na ficha dela, em "Escala zerada", use "Mudar a volta" e deixe marcada a linha que tira do atestado os dias a partir da volta: sem isso, ela continua fora da agenda e dos vales.',
      },
    ],
  },
  {
    id: 'cadastros-de-saude',
    titulo: 'Cadastros de saúde: médicos, locais e PCMSO',
    resumo: 'Os profissionais e os locais que aparecem nos atestados e nos exames.',
    palavras: ['médico', 'clínica', 'PCMSO', 'CRM'],
    telas: ['cadastros-saude'],
    tarefas: [
      {
        titulo: 'Cadastrar um médico',
        passos: [
          'Aperte "Novo profissional".',
          'Preencha o nome, o "Conselho", o "Número" e a UF, como no carimbo.',
          'Aperte "Gravar".',
        ],
        fotos: [{ tela: 'geral:cadastros-de-saude', passo: 1 }],
      },
    ],
  },
  {
    id: 'decimo-terceiro',
    titulo: '13º salário: os avos e as duas parcelas',
    resumo: 'Quanto cada pessoa recebe de 13º, em duas parcelas, com a média das horas extras e do noturno.',
    palavras: ['décimo terceiro', 'gratificação', 'fim de ano'],
    telas: ['decimo-terceiro'],
    tarefas: [
      {
        titulo: 'Conferir e fechar uma parcela',
        passos: [
          'Escolha o ano e, no alto da página, a empresa: o 13º se fecha por CNPJ.',
          'Confira os avos de cada pessoa; quem teve muitas faltas num mês perde o avo dele, e os meses que o INSS paga não contam.',
          'Diga o dia do pagamento e aperte "Fechar a 1ª parcela" ou, em dezembro, "Fechar o 13º completo". Os valores ficam congelados.',
        ],
        dica: 'A primeira parcela vence em 30 de novembro, e a segunda em 20 de dezembro.',
      },
      {
        titulo: 'Corrigir o 13º de uma pessoa depois de pago',
        passos: [
          'Aperte "Reabrir" na parcela e escreva o motivo.',
          'Deixe "Só as pessoas marcadas" e marque a pessoa: ao lado do nome está o que falta pagar-lhe.',
          'Diga o dia em que se paga a diferença e feche de novo. Os outros ficam como foram pagos.',
        ],
        dica: 'Em janeiro, o 13º completo diz quantas pessoas têm diferença pelas horas de dezembro: acerta-se do mesmo modo, até o dia 10.',
      },
    ],
  },
]
