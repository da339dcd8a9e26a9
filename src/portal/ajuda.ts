import type { Artigo } from '@/comunicacao/ajuda/tipos'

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
    ],
    problemas: [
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
]
