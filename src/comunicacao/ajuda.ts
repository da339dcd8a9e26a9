/*
 * Holds the help articles about communication, as plain data with no logic. An article ties a
 * subject to the keys of the screens where it is done, and splits it into tasks with ordered
 * steps, to which it may add tips, pictures, questions and problems. The texts are what the user
 * reads, and they quote button and field labels word for word, such as "Novo pedido" or "Registrar
 * NPS". When a label changes on a screen, the quote here has to change with it, or the steps will
 * send people to a button that is no longer there.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Order and ids carry meaning. Search topics are named after the article and the position of the
 * task, as in 'tarefa:ferias:1' for the second task of 'ferias', so inserting a task in the middle
 * renumbers the ones after it. A picture repeats the article's id in `tela`, as in
 * 'geral:suporte', and points to a step through `passo`, so both need a look when an id changes or
 * steps are moved. `palavras` brings in terms the title lacks, such as 'NPS' for the customers'
 * rating.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'central-de-ajuda',
    titulo: 'Central de Ajuda: como se faz cada coisa',
    resumo: 'Os passos de cada tarefa do sistema e as aulas com narração, num lugar só.',
    palavras: ['aprender', 'tutorial', 'treinamento', 'aula', 'manual'],
    telas: ['central-ajuda'],
    tarefas: [
      {
        titulo: 'Achar como se faz algo',
        passos: [
          'Escreva no alto o que você precisa fazer, com as suas palavras.',
          'Escolha a resposta: ela abre no passo certo.',
        ],
        dica: 'Em qualquer tela, o botão "Ajuda" abre os passos dela.',
      },
      {
        titulo: 'Aprender com uma aula',
        passos: [
          'Em "Aulas com narração", escolha a trilha do seu trabalho.',
          'Abra a aula. Se parar no meio, ela continua de onde você estava.',
        ],
        fotos: [{ tela: 'geral:central-de-ajuda', passo: 1 }],
      },
    ],
  },
  {
    id: 'suporte',
    titulo: 'Suporte: falar com quem cuida do sistema',
    resumo: 'Para quando algo não funciona, ou a ajuda não respondeu.',
    palavras: ['erro no sistema', 'não funciona', 'reclamar', 'dúvida'],
    telas: ['suporte'],
    tarefas: [
      {
        titulo: 'Pedir ajuda',
        passos: [
          'Aperte "Novo pedido" e diga o assunto e o que aconteceu.',
          'Anexe uma imagem da tela: costuma resolver mais depressa.',
          'Aperte "Enviar pedido". A resposta chega aqui, e o botão de ajuda avisa.',
        ],
        fotos: [{ tela: 'geral:suporte', passo: 1 }],
      },
    ],
  },
  {
    id: 'mensagens',
    titulo: 'Mensagens: a central e quem está na rua',
    resumo: 'As conversas entre a central e as pessoas em campo.',
    palavras: ['recado', 'conversa', 'falar com a central'],
    telas: ['mensagens'],
    tarefas: [
      {
        titulo: 'Responder a uma mensagem',
        passos: ['Escolha a conversa.', 'Escreva e envie. Sem sinal, a mensagem sai quando a internet voltar.'],
        dica: 'Para chamar alguém que nunca escreveu, use "Abrir o mapa da equipe".',
      },
    ],
  },
  {
    id: 'caixa-de-conversas',
    titulo: 'Caixa de conversas: os dois números numa lista',
    resumo: 'As conversas do número oficial e do número do escritório. A resposta sai pelo número da conversa.',
    palavras: ['whatsapp', 'responder cliente'],
    telas: ['caixa-de-conversas'],
    tarefas: [
      {
        titulo: 'Responder quem escreveu',
        passos: ['Escolha "Por ler" e abra a conversa.', 'Escreva a resposta e envie.'],
        fotos: [{ tela: 'geral:caixa-de-conversas', passo: 1 }],
      },
    ],
  },
  {
    id: 'atendimento-oficial',
    titulo: 'Atendimento oficial: o WhatsApp da empresa',
    resumo: 'As conversas do número oficial, repartidas entre os setores e as pessoas.',
    palavras: ['whatsapp', 'atender cliente', 'encaminhar conversa', 'modelo de mensagem'],
    telas: ['whatsapp'],
    tarefas: [
      {
        titulo: 'Atender uma conversa',
        passos: [
          'Abra a conversa e aperte "Assumir".',
          'Responda. No fim, em "Mais", escolha "Marcar como resolvida".',
        ],
        dica: 'Se é assunto de outro setor, em "Mais" escolha "Encaminhar".',
      },
      {
        titulo: 'Escrever primeiro a alguém',
        passos: [
          'Aperte "Nova conversa" e ache a pessoa, ou digite o número.',
          'Aperte "Enviar modelo" e escolha o texto.',
        ],
        fotos: [{ tela: 'geral:atendimento-oficial', passo: 1 }],
      },
    ],
    perguntas: [
      {
        pergunta: 'Por que só posso mandar um modelo?',
        resposta: 'O WhatsApp só aceita texto livre nas 24 horas depois da última mensagem da pessoa.',
      },
    ],
  },
  {
    id: 'whatsapp-do-escritorio',
    titulo: 'WhatsApp do escritório (QR): grupos e convites',
    resumo: 'O número ligado ao computador do escritório, para conversar e criar os grupos dos postos.',
    palavras: ['grupo de whatsapp', 'convite', 'QR code'],
    telas: ['whatsapp-qr'],
    tarefas: [
      {
        titulo: 'Criar o grupo de um posto',
        passos: [
          'Em "Agenda", filtre e marque as pessoas.',
          'Crie o grupo e escolha o "Posto".',
          'Os convites saem um a um, aos poucos. Em "Grupos" se vê quem ainda não entrou.',
        ],
        fotos: [{ tela: 'geral:whatsapp-do-escritorio', passo: 1 }],
      },
    ],
    problemas: [
      {
        sintoma: 'Os convites não saem.',
        oQueFazer: 'O computador do escritório está desligado ou sem internet. Ligue-o: a fila continua sozinha.',
      },
    ],
  },
  {
    id: 'central-de-comunicacao',
    titulo: 'Central de Comunicação: tudo o que o sistema manda',
    resumo: 'Cada aviso por e-mail e WhatsApp: de quem sai, para quem vai e o que aconteceu.',
    palavras: ['e-mail não chegou', 'remetente', 'aviso automático', 'SMTP'],
    telas: ['central-comunicacao', 'canais-comunicacao'],
    tarefas: [
      {
        titulo: 'Dizer de que e-mail a empresa escreve',
        passos: [
          'Em "Remetentes", aperte "Conectar" na conta principal e preencha o endereço e a senha.',
          'Aperte "Testar": a carta chega à sua caixa de entrada.',
        ],
        dica: 'Sem nenhuma conta, os convites, as assinaturas e as cobranças não saem por e-mail.',
      },
      {
        titulo: 'Ver se um e-mail saiu',
        passos: [
          'Busque pelo aviso, pelo assunto ou pela pessoa. Para um Admin, a lista está em "Histórico".',
          'A situação diz se saiu e, se falhou, por quê.',
        ],
        fotos: [{ tela: 'geral:central-de-comunicacao', passo: 1 }],
      },
      {
        titulo: 'Escolher quem recebe um aviso',
        passos: ['Em "Avisos", abra o aviso.', 'Diga quem recebe e "De quem sai este aviso", e salve.'],
        dica: 'Só um Admin muda os avisos.',
      },
    ],
  },
  {
    id: 'avaliacao-dos-clientes',
    titulo: 'Avaliação dos clientes: a nota de cada posto',
    resumo: 'A nota de 0 a 10 que cada cliente dá ao serviço.',
    palavras: ['NPS', 'satisfação', 'nota do cliente'],
    telas: ['nps'],
    tarefas: [
      {
        titulo: 'Registrar uma nota',
        passos: ['Escolha o "Posto" e a "Nota (0 a 10)".', 'Aperte "Registrar NPS".'],
        fotos: [{ tela: 'geral:avaliacao-dos-clientes', passo: 1 }],
      },
    ],
  },
  {
    id: 'robo-do-atendimento',
    titulo: 'Robô do atendimento: o menu que responde sozinho',
    resumo: 'Recebe quem escreve ao número oficial e leva a conversa ao setor certo.',
    palavras: ['resposta automática', 'menu do whatsapp', 'horário de atendimento'],
    telas: ['atendimento-whatsapp'],
    tarefas: [
      {
        titulo: 'Montar o menu e ligar o robô',
        passos: [
          'Em "Opções do menu", diga o título de cada opção e para que setor vai.',
          'Em "Expediente", diga as horas em que há gente.',
          'Em "Experimentar", escreva como se fosse o cliente.',
          'Ligue "Atendimento automático ligado" e salve.',
        ],
        fotos: [{ tela: 'geral:robo-do-atendimento', passo: 1 }],
      },
    ],
  },
  {
    id: 'conexao-do-whatsapp',
    titulo: 'Conexão do WhatsApp: ligar o número oficial',
    resumo: 'A conta da empresa na plataforma do WhatsApp, os textos aprovados e o que sai sozinho.',
    palavras: ['conectar whatsapp', 'modelo aprovado', 'token'],
    telas: ['conexao-whatsapp'],
    tarefas: [
      {
        titulo: 'Conectar o número',
        passos: [
          'Copie para cá os cinco dados da conta da empresa na plataforma do WhatsApp.',
          'Aperte "Conectar".',
          'Em "Modelos de mensagem", aperte "Criar os que faltam". A aprovação leva de minutos a horas.',
          'Ligue "Mandar avisos pelo WhatsApp" para os avisos saírem também por ele.',
        ],
        fotos: [{ tela: 'geral:conexao-do-whatsapp', passo: 3 }],
      },
    ],
  },
]
