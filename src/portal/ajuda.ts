/*
 * Holds the help articles written for the company's staff and for the client's own users, as plain
 * data with no logic. An article pairs step-by-step tasks with optional questions and problems,
 * and names in `telas` the screens it concerns, by ids that other code also uses:
 * 'portal-colaborador' is what the invitation action passes to `podeAbrir`, and 'portal-pedidos'
 * is the screen the overdue-request notice points to. The questions employees read inside the
 * portal itself come from PERGUNTAS_COMUNS, not from here, so a change of rule may need new words
 * in both places.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The texts restate behaviour that is decided elsewhere, and the compiler cannot tell when they
 * drift apart. The link is said to last 7 days, while the invitation takes its length from
 * DIAS_DO_CONVITE; a person who moved to PJ is said to keep access but get no new link, which
 * follows from `podeTerPortal` being tested when inviting and not when revoking. Labels in quotes,
 * such as "Novo link", must match what the screens show. `palavras` carries terms a reader may use
 * in place of the official one, like 'holerite', and the same term may stand in several articles.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'acesso-ao-portal',
    titulo: 'Acesso dos colaboradores ao portal',
    resumo:
      'No Portal do Colaborador cada pessoa vê os seus contracheques, o ponto, as férias e os pedidos ao RH. Ela entra com o CPF e uma senha que só ela conhece.',
    palavras: ['holerite', 'senha do colaborador', 'primeiro acesso', 'esqueceu a senha', 'celular perdido', 'convite'],
    telas: ['portal-colaborador'],
    tarefas: [
      {
        titulo: 'Dar acesso a uma pessoa',
        passos: [
          'Busque a pessoa e aperte "Gerar link".',
          'Aperte "Enviar no WhatsApp", ou "Copiar a mensagem" para mandá-la por outro lugar.',
          'A pessoa abre o link, confirma o CPF e cria a senha. O acesso dela passa a "Ativo".',
        ],
        dica: 'O link vale 7 dias e uma vez só. Quem tem o link e o CPF cria a senha: mande-o só para a própria pessoa.',
      },
      {
        titulo: 'Tirar o acesso, ou devolvê-lo a quem perdeu o celular',
        passos: [
          'Para tirar, aperte o botão ao lado de "Novo link" e confirme em "Desligar o acesso": o portal se fecha na hora, em todo aparelho.',
          'Para devolver, aperte "Novo link" e mande a mensagem. A senha antiga não volta a valer.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'A pessoa esqueceu a senha. Preciso fazer alguma coisa?',
        resposta:
          'Só se ela não tem e-mail na ficha. Quem tem cria outra sozinha, em "Primeiro acesso, ou esqueci a senha", com um código que chega no e-mail.',
      },
      {
        pergunta: 'Quem saiu da empresa continua no portal?',
        resposta: 'Sim, para guardar os contracheques e o acerto. Desligue o acesso se não for o caso.',
      },
      {
        pergunta: 'E quem passou a PJ, a diárias, ou ficou sem CPF na ficha?',
        resposta: 'Continua a entrar, e continua nesta lista, até você desligar o acesso. Um link novo já não se gera.',
      },
    ],
    problemas: [
      {
        sintoma: 'A pessoa entrou no portal e não acha onde bater o ponto.',
        oQueFazer: 'O portal só o mostra. Crie na ficha dela o "Acesso ao aplicativo": é com ele que se bate.',
      },
      {
        sintoma: 'Não acho a pessoa na lista.',
        oQueFazer: 'Confira o CPF na ficha dela. Quem trabalha por diária ou como PJ não entra no portal.',
      },
    ],
  },
  {
    id: 'app-de-campo',
    titulo: 'App de Campo: o sistema no celular de quem está na rua',
    resumo:
      'No início dele estão a escolta e a rota do dia, o seu turno e tudo o que você faz pelo celular. As abas do pé da tela levam ao que mais se usa, e "Mais" abre o resto.',
    palavras: ['aplicativo', 'celular', 'vigilante', 'início', 'barra de baixo', 'localização', 'mapa', 'tema escuro'],
    telas: ['campo'],
    tarefas: [
      {
        titulo: 'Começar o dia',
        passos: [
          'Se há uma faixa colorida no alto, toque nela: é uma escolta ou uma rota de visitas que espera por você.',
          'Confira "Seu turno de hoje" e toque em "Bater ponto" quando chegar ao posto.',
        ],
      },
      {
        titulo: 'Mudar as cores do aplicativo',
        passos: ['Toque em "Trocar as cores do aplicativo".', 'Escolha um modelo e toque em "Pronto".'],
        dica: 'O botão só aparece quando a empresa deixa. "Turno da Noite" não ofusca no escuro.',
      },
    ],
    perguntas: [
      {
        pergunta: 'A central sempre sabe onde estou?',
        resposta:
          'Não. Ela só vê você no mapa durante o seu turno, uma ronda, uma rota de visitas ou uma escolta, com o sistema aberto. O pé do início diz se é o caso agora. Fora disso, a central pode perguntar onde você está, e o celular responde uma vez.',
      },
    ],
    problemas: [
      {
        sintoma: 'No computador, a tela diz que o App de Campo é do celular.',
        oQueFazer:
          'Abra pelo celular, ou peça a um administrador que marque "Usa o App de Campo também no computador" no seu acesso.',
      },
    ],
  },
  {
    id: 'aparencia-do-app-de-campo',
    titulo: 'Aparência do app de campo: as cores da sua empresa',
    resumo:
      'Há cinco modelos prontos. Você escolhe o padrão da empresa, ou faz um modelo seu trocando as cores de um deles.',
    palavras: ['tema', 'cores do aplicativo', 'logo no aplicativo', 'modo escuro', 'personalizar'],
    telas: ['aparencia-campo'],
    tarefas: [
      {
        titulo: 'Fazer um modelo com as cores da empresa',
        passos: [
          'Escolha o modelo pronto mais parecido com o que você quer e aperte "Novo modelo a partir deste".',
          'Troque as cores. A prévia mostra como fica, e um aviso diz o que não se leria bem na rua.',
          'Aperte "Tornar padrão da empresa" e "Salvar aparência".',
        ],
        dica: 'O aplicativo de cada pessoa muda na próxima vez que ela o abrir ou recarregar.',
      },
      {
        titulo: 'Deixar cada pessoa escolher',
        passos: ['Marque "Cada pessoa pode escolher outro modelo" e aperte "Salvar aparência".'],
      },
    ],
  },
  {
    id: 'pedidos-do-portal',
    titulo: 'Pedidos dos colaboradores',
    resumo:
      'O que cada pessoa pede pelo portal chega a uma fila só: uma batida que faltou, um desconto que ela não entendeu, um uniforme para trocar. Ela acompanha a resposta no celular.',
    palavras: ['solicitação', 'batida esquecida', 'declaração', 'uniforme', 'celular perdido', 'balcão', 'prazo'],
    telas: ['portal-pedidos'],
    tarefas: [
      {
        titulo: 'Responder a um pedido',
        passos: [
          'Abra o pedido na lista. A pessoa passa a ver que a empresa o recebeu.',
          'Escreva em "Resposta", ou comece por uma "Resposta pronta", se há alguma.',
          'Aperte "Responder". Se faltar uma informação, escolha antes "Pedir o que falta": o prazo para até a pessoa responder.',
        ],
        dica: 'Em "Anotar" fica o que é só da equipe: a pessoa não o vê.',
      },
      {
        titulo: 'Registrar o pedido de quem veio ao balcão',
        passos: [
          'Aperte "Registrar no balcão" e escolha a pessoa e o tipo.',
          'Preencha o que ela contou e aperte "Registrar pedido". Ela acompanha pelo portal.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'O que acontece quando o prazo passa?',
        resposta:
          'Outra pessoa que pode responder recebe um e-mail, uma vez só. Em quantos dias, e quem decide cada tipo, um Administrador escolhe em "Ajustes".',
      },
    ],
    problemas: [
      {
        sintoma: 'A resposta foi recusada por causa de uma palavra.',
        oQueFazer:
          'Palavras que soam como acusação à pessoa não saem. Diga, por exemplo, que não deu para confirmar; só um Administrador envia assim mesmo.',
      },
    ],
  },
  {
    id: 'meus-documentos-de-trabalho',
    titulo: 'Seus contracheques, ponto e escala',
    resumo:
      'Quem tem ficha de colaborador vê aqui os próprios contracheques, espelhos e papéis de férias, responde a eles, e diz se vai aos turnos publicados.',
    palavras: ['holerite', 'salário', 'espelho de ponto', 'férias', 'turno', 'confirmar presença'],
    telas: ['meu-holerite', 'minha-escala', 'meu-espelho'],
    tarefas: [
      {
        titulo: 'Dar ciência de um contracheque',
        passos: [
          'Na primeira vez, leia o termo e aperte "Concordo".',
          'Escolha o mês e confira os valores.',
          'Aperte "Li e confiro este documento". Se algo não bate, fale antes com o Departamento Pessoal.',
        ],
      },
      {
        titulo: 'Dizer se vai a um turno',
        passos: [
          'Em "Minha escala", ache o turno em "Turnos para você responder".',
          'Aperte "Confirmar presença" ou "Não vou poder ir". A operação vê na hora.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'Por que "Meu espelho" pede a câmera?',
        resposta:
          'Para mostrar o ponto só a quem é dono dele. Num relógio pede também que pisque, e a foto de um colega não o abre. Um minuto depois a tela se fecha.',
      },
    ],
    problemas: [
      {
        sintoma: 'Aparece que o acesso não está ligado à ficha.',
        oQueFazer: 'Peça ao Departamento Pessoal para ligar o seu usuário à sua ficha de colaborador.',
      },
    ],
  },
  {
    id: 'portal-do-cliente',
    titulo: 'Portal do cliente: a equipe, as rondas e os eventos',
    resumo:
      'Cada cliente acompanha o serviço nos postos dele: quem está lá agora, por onde andou, as rondas feitas, as visitas dos supervisores e as noites de evento.',
    palavras: ['mapa', 'vigilante no posto', 'movimentação', 'visita do supervisor', 'termo do evento', 'rastro'],
    telas: ['portal-equipe', 'portal-rondas', 'portal-eventos'],
    tarefas: [
      {
        titulo: 'Ver por onde andou a equipe de um posto',
        passos: [
          'Em "Equipe nos postos", escolha o posto, os dias e as horas, até sete dias.',
          'Aperte "Ver a movimentação" e escolha a pessoa: o caminho dela aparece no mapa.',
          'Para levar no papel, aperte "Relatório".',
        ],
      },
      {
        titulo: 'Imprimir as rondas da noite passada',
        passos: [
          'Em "Rondas e visitas", aperte "Relatório".',
          'Escolha os dias e as horas e aperte "Abrir relatório".',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'A pessoa é seguida fora do serviço?',
        resposta: 'Não. O mapa e a movimentação só mostram quem a escala põe no posto, nas horas do turno.',
      },
      {
        pergunta: 'Que checklists o cliente vê?',
        resposta: 'Só os que a empresa combinou mandar a ele. Os outros são da própria equipe.',
      },
      {
        pergunta: 'O posto passou a outro cliente. Quem vê o que se fez nele?',
        resposta:
          'Cada um vê os dias em que o posto foi seu. O de antes ainda o escolhe em "Posto", e o que já se mandou por e-mail fica como foi.',
      },
    ],
    problemas: [
      {
        sintoma: 'Ninguém aparece no mapa, mas há gente no posto.',
        oQueFazer:
          'O celular da pessoa precisa estar com o sistema aberto e com a localização ligada. Confira também se ela está na escala do posto hoje.',
      },
      {
        sintoma: '"Meus eventos" está vazia, e o cliente contrata eventos.',
        oQueFazer: 'A empresa precisa pôr o mesmo CNPJ no cadastro do cliente e no do contratante dos eventos.',
      },
    ],
  },
]
