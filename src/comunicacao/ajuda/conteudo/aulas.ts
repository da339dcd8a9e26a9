/*
 * Holds the step-by-step lessons of the help as plain data, with no logic of its own. A lesson's
 * `partes` are read in order, and so are the `passos` inside each one. Other code reaches a lesson
 * by its `id`: the trilhas list lessons and pick their cover that way, and steps of the
 * implementation roteiro can point to one. `telas` ties a lesson to the menu, where the first key
 * found there decides the module and the group it is shown in. The tests next to it check the
 * quoted labels, the screen keys, the ids and the cover files against the rest of the system.
 */
import type { Aula } from '../tipos'

/**
 * Text between double quotes in a `passo` must be, letter for letter, a label found in the
 * screens' source, so renaming a button means changing the step too. "Novo colaborador" in the
 * first lesson is checked like this, while titles and summaries are not. An `id` must be unique
 * and matches the last part of `endereco`: 'ferias' goes with '/aulas/ferias/'. A `chave` is
 * unique only inside its lesson, since 'falta' is in both 'ausencias' and 'cobertura'. Lessons of
 * the same module or screen keep the order they have here.
 */
export const AULAS: readonly Aula[] = [
  {
    id: 'admitir',
    titulo: 'Admitir uma pessoa',
    resumo: 'Da ficha nova ao primeiro dia de trabalho: cadastro, contrato, posto e ponto.',
    para: 'Quem contrata e cuida das fichas',
    telas: ['funcionarios', 'escalas'],
    endereco: '/aulas/admitir/',
    partes: [
      {
        chave: 'ficha',
        titulo: 'Criar a ficha',
        passos: [
          'No menu, abra "Colaboradores" e aperte "Novo colaborador".',
          'Digite o nome completo e o CPF. Se essa pessoa já trabalhou aqui, o sistema mostra a ficha antiga: use essa, e o histórico continua.',
          'Na parte "Contrato", escolha a empresa e o cargo. O salário base do cargo já vem preenchido.',
          'Diga o dia da "Admissão". O eSocial precisa saber dela na véspera, por isso não deixe para o primeiro dia.',
        ],
      },
      {
        chave: 'posto',
        titulo: 'Dizer onde e quando ela trabalha',
        passos: [
          'Ainda na parte "Contrato", escolha o posto e o horário de entrada e de saída.',
          'Aperte "Cadastrar". A pessoa já aparece na escala do posto a partir da admissão.',
          'Para conferir, abra "Agenda da Escala" e veja o posto no dia em que ela começa.',
        ],
      },
      {
        chave: 'ponto',
        titulo: 'Preparar o primeiro ponto',
        passos: [
          'Se o posto tem um tablet, o rosto da pessoa é cadastrado nele, no primeiro dia.',
          'Se ela bate o ponto pelo próprio celular, um administrador cria o acesso na ficha dela, em "Acesso ao aplicativo".',
          'Pronto. No primeiro dia, acompanhe a chegada em "Presença em tempo real".',
        ],
      },
    ],
  },
  {
    id: 'ferias',
    titulo: 'Dar férias sem perder o prazo',
    resumo: 'Como achar quem precisa sair, lançar as férias e pagar no dia certo.',
    para: 'Quem programa as férias da equipe',
    telas: ['ferias'],
    endereco: '/aulas/ferias/',
    partes: [
      {
        chave: 'quem',
        titulo: 'Quem precisa sair primeiro',
        passos: [
          'Abra "Férias". No alto está quem fica "Perto do limite": depois dele, a empresa paga em dobro.',
          'Cada pessoa mostra o período a que tem direito e até quando precisa sair.',
        ],
      },
      {
        chave: 'lancar',
        titulo: 'Lançar as férias',
        passos: [
          'Ache a pessoa e aperte "Lançar".',
          'Escolha o "Primeiro dia". A lei não deixa começar nos dois dias antes de um feriado ou da folga: o sistema avisa.',
          'Diga os "Dias de descanso" e, se ela vende parte, os "Dias vendidos".',
          'Aperte "Lançar férias". O aviso mostra até quando pagar: dois dias antes da saída.',
        ],
      },
      {
        chave: 'escala',
        titulo: 'Quem fica no lugar',
        passos: [
          'As férias abrem uma vaga na "Agenda da Escala", em cada dia de trabalho da pessoa.',
          'Cubra essas vagas com antecedência: a cobertura combinada com um mês de folga sai mais barata do que a do dia.',
        ],
      },
    ],
  },
  {
    id: 'ausencias',
    titulo: 'Faltas e atestados',
    resumo: 'Registrar quem não veio, conferir o atestado e saber quando o INSS assume.',
    para: 'Quem cuida da frequência',
    telas: ['ocorrencias', 'atestados'],
    endereco: '/aulas/ausencias/',
    partes: [
      {
        chave: 'falta',
        titulo: 'Registrar a ausência',
        passos: [
          'Abra "Ausências", aperte "Nova ausência" e escolha a pessoa.',
          'Escolha o "Motivo". É ele que diz se o dia é pago e se tira o vale.',
          'Diga o primeiro e o último dia e aperte "Registrar".',
        ],
      },
      {
        chave: 'atestado',
        titulo: 'Conferir um atestado',
        passos: [
          'Em "Atestados" estão os que a operação lançou na agenda, por conferir, e os que você registrou.',
          'Abra um deles e veja "O que o sistema notou", como vários atestados colados à folga da pessoa.',
          'Aperte "Aceitar" ou "Recusar". Recusado, o ponto deixa de abonar esses dias: avise a pessoa.',
          'Passando de 15 dias pela mesma doença, o INSS assume: a linha dos afastamentos pelo INSS, acima da lista, mostra até quando pedir o benefício.',
        ],
      },
    ],
  },
  {
    id: 'desligar',
    titulo: 'Desligar uma pessoa',
    resumo: 'Do último dia ao acerto pago, sem multa por atraso.',
    para: 'Quem faz a rescisão',
    telas: ['funcionarios'],
    endereco: '/aulas/desligar/',
    partes: [
      {
        chave: 'aviso',
        titulo: 'Marcar o último dia',
        passos: [
          'Abra a ficha da pessoa em "Colaboradores" e escolha a parte "Saída".',
          'Preencha o "Último dia trabalhado" e aperte "Salvar". Até lá ela continua na escala e recebe normalmente.',
        ],
      },
      {
        chave: 'acerto',
        titulo: 'Fazer o acerto de contas',
        passos: [
          'Aperte "Abrir o acerto de contas" e escolha o "Motivo da saída": ele muda o aviso, a multa e o 13º.',
          'Confira cada verba. O "Líquido a receber" já desconta adiantamentos e faltas.',
          'Aperte "Confirmar o desligamento". O pagamento vai para o Contas a Pagar com o prazo de dez dias.',
          'Aperte "Imprimir o termo" e guarde a via assinada nos documentos da ficha.',
        ],
      },
    ],
  },
  {
    id: 'escala',
    titulo: 'Montar a escala de um posto',
    resumo: 'Quem trabalha em cada dia, sem passar do limite de horas, e publicada para a equipe.',
    para: 'Quem monta as escalas',
    telas: ['escalas', 'agenda-escala', 'postos'],
    endereco: '/aulas/escala/',
    partes: [
      {
        chave: 'equipe',
        titulo: 'Pôr a equipe no posto',
        passos: [
          'Abra "Escalas & Turnos" e aperte "Montar equipe".',
          'Escolha o posto e acrescente as pessoas, uma a uma.',
          'Escolha a jornada, como 12x36 ou 5x2. O sistema reparte os dias para o posto nunca ficar sem ninguém.',
          'Aperte "Criar as escalas".',
        ],
      },
      {
        chave: 'publicar',
        titulo: 'Conferir e publicar',
        passos: [
          'Abra "Agenda da Escala". Cada posto mostra os dias da semana, e o número é quantas vagas falta cobrir.',
          'Quando estiver tudo coberto, aperte "Publicar o período". A equipe vê a escala no aplicativo e confirma.',
          'Mudou alguma coisa depois? Publique de novo: só entra o que mudou.',
        ],
      },
    ],
  },
  {
    id: 'cobertura',
    titulo: 'Cobrir uma falta do dia',
    resumo: 'Lançar a falta, achar quem pode vir e deixar a diária pronta para pagar.',
    para: 'Quem atende a operação',
    telas: ['agenda-escala', 'extras-a-pagar'],
    endereco: '/aulas/cobertura/',
    partes: [
      {
        chave: 'falta',
        titulo: 'Lançar a falta',
        passos: [
          'Em "Agenda da Escala", aperte o dia do posto em que alguém faltou.',
          'Ao lado da pessoa, aperte "Lançar falta", escolha o motivo e confirme. A vaga abre na hora.',
        ],
      },
      {
        chave: 'cobrir',
        titulo: 'Escolher quem cobre',
        passos: [
          'Em "Sugeridos" vem primeiro quem está de folga, conhece o posto e não passa do limite de horas.',
          'Aperte o nome e depois "Escalar". Combine com a pessoa: o sistema não a avisa.',
          'Se ninguém serve, aperte "Escolher entre toda a equipe".',
        ],
      },
      {
        chave: 'pagar',
        titulo: 'Pagar a diária',
        passos: [
          'A cobertura aparece em "Extras a pagar", com o valor da tabela.',
          'Marque as que já conferiu e aperte "Enviar para pagamento".',
        ],
      },
    ],
  },
  {
    id: 'ponto',
    titulo: 'Acompanhar o ponto',
    resumo: 'Quem chegou, quem falta chegar e como corrigir uma batida esquecida.',
    para: 'Quem confere a presença',
    telas: ['ponto-tempo-real', 'espelho-ponto'],
    endereco: '/aulas/ponto/',
    partes: [
      {
        chave: 'agora',
        titulo: 'Quem está no posto agora',
        passos: [
          'Abra "Presença em tempo real". Cada posto mostra quem já bateu o ponto, quem está atrasado e quem falta.',
          'Um atraso que passa da tolerância pede uma ligação. O telefone da pessoa está na ficha dela.',
        ],
      },
      {
        chave: 'corrigir',
        titulo: 'Corrigir uma batida esquecida',
        passos: [
          'Abra a ficha da pessoa na parte "Frequência" e aperte o dia.',
          'Preencha o horário que falta e aperte "Salvar horários". A batida original nunca se apaga: fica ao lado da correção.',
        ],
      },
      {
        chave: 'espelho',
        titulo: 'Mandar o espelho do mês',
        passos: [
          'Em "Espelho de ponto", confira o mês de cada pessoa.',
          'Aperte "Publicar no portal". Cada um lê o seu e diz se concorda.',
        ],
      },
    ],
  },
  {
    id: 'faturar',
    titulo: 'Faturar o mês',
    resumo: 'Dos contratos às faturas enviadas, com o que conferir antes.',
    para: 'Quem fatura os clientes',
    telas: ['faturamento-a-faturar', 'faturamento-faturas'],
    endereco: '/aulas/faturar/',
    partes: [
      {
        chave: 'conferir',
        titulo: 'O que está por faturar',
        passos: [
          'Abra "A faturar". Há uma linha para cada contrato com mês por cobrar.',
          'As que têm algo a conferir dizem o quê: um reajuste que passou, um valor que mudou muito.',
        ],
      },
      {
        chave: 'emitir',
        titulo: 'Emitir',
        passos: [
          'Aperte "Emitir o mês" e confira a lista.',
          'Marque "Emitir também as notas fiscais" se as notas saem por aqui, e "Enviar as faturas aos clientes" para o e-mail sair junto.',
          'Confirme. As faturas passam para "Faturas emitidas", onde se vê o que já foi enviado e pago.',
        ],
      },
    ],
  },
  {
    id: 'receber',
    titulo: 'Receber e cobrar',
    resumo: 'Dar baixa no que entrou e deixar o sistema cobrar quem atrasou.',
    para: 'Quem cuida do contas a receber',
    telas: ['faturas', 'conciliacao'],
    endereco: '/aulas/receber/',
    partes: [
      {
        chave: 'baixa',
        titulo: 'Dar baixa',
        passos: [
          'Em "Contas a Receber" estão os valores em aberto, do mais atrasado ao que ainda vai vencer.',
          'Ache a fatura e aperte "Receber". Diga o dia e o valor que entrou; o resto continua em aberto.',
          'Quem importa o extrato em "Conciliação bancária" não precisa dar baixa à mão: aceite as sugestões.',
        ],
      },
      {
        chave: 'cobrar',
        titulo: 'Cobrar quem atrasou',
        passos: [
          'A régua de cobrança manda os lembretes sozinha, antes e depois do vencimento.',
          'Se o cliente prometeu pagar ou contesta o valor, registre na fatura: a cobrança dela para.',
        ],
      },
    ],
  },
  {
    id: 'pagar',
    titulo: 'Pagar uma conta',
    resumo: 'Do boleto lançado ao comprovante, com a aprovação no meio.',
    para: 'Quem lança e paga as contas',
    telas: ['despesas', 'aprovacoes'],
    endereco: '/aulas/pagar/',
    partes: [
      {
        chave: 'lancar',
        titulo: 'Lançar a conta',
        passos: [
          'Em "Contas a Pagar", aperte "Nova despesa".',
          'Cole a "Linha digitável do boleto": o valor e o vencimento vêm preenchidos. Se há nota, leia o "XML da nota".',
          'Escolha o fornecedor, a categoria e o centro de custo. Para repartir por vários postos, aperte "Dividir o valor".',
          'Aperte "Lançar". Se a mesma nota já entrou, o sistema avisa.',
        ],
      },
      {
        chave: 'pagar',
        titulo: 'Aprovar e pagar',
        passos: [
          'As que pedem aprovação esperam em "Aprovações" por quem decide.',
          'Depois de pagar no banco, abra as ações da conta e aperte "Dar baixa".',
          'Escolha a "Conta que pagou", confira o dia e aperte "Registrar o pagamento".',
        ],
      },
    ],
  },
]
