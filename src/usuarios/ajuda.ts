import type { Artigo } from '@/data/salas/artigo'

/** Também das telas de Administração que a casca desenha: ela não conhece as salas. */
export const artigos: readonly Artigo[] = [
  {
    id: 'usuarios',
    titulo: 'Usuários & Permissões: quem entra e o que pode',
    resumo: 'O acesso de cada pessoa, com o papel, as telas, as ações e as empresas que ela vê.',
    palavras: ['login', 'senha', 'acesso', 'permissão', 'convite', 'bloquear usuário'],
    telas: ['usuarios'],
    tarefas: [
      {
        titulo: 'Dar acesso a uma pessoa',
        passos: [
          'Aperte "Nova pessoa" e escolha o "Colaborador do quadro", se ela é da equipe.',
          'Preencha o e-mail, ou um "Usuário" para quem não tem e-mail, e uma "Senha provisória".',
          'Escolha o papel e o grupo; para quem é de um cliente, também o cliente. Confirme.',
          'Se ela só deve ver uma empresa, aperte "Ajustar o acesso antes" e escolha-a.',
          'Mande o convite que aparece.',
        ],
        fotos: [{ tela: 'geral:usuarios', passo: 1 }],
      },
      {
        titulo: 'Tirar o acesso de alguém',
        passos: [
          'Abra a pessoa e desmarque "Acesso liberado".',
          'Aperte "Salvar permissões". Ela sai do sistema na hora.',
        ],
        dica: 'Quem só usa o aplicativo perde o acesso sozinho na manhã depois do último dia na empresa.',
      },
      {
        titulo: 'Dar as mesmas permissões a várias pessoas',
        passos: [
          'Em "Grupos", aperte "Novo grupo".',
          'Escolha as telas, as ações e as empresas, e ponha os membros.',
          'Aperte "Salvar grupo". Uma mudança nele vale para todos.',
        ],
      },
      {
        titulo: 'Esqueci a senha: entrar de novo',
        passos: [
          'Na tela de entrada, aperte "Esqueci a senha".',
          'Digite o e-mail com que você entra e aperte "Enviar o código".',
          'Digite o código que chegou no e-mail e uma "Senha nova", e aperte "Criar a senha e entrar".',
          'Quem entra só com um usuário, sem e-mail, pede uma senha nova a quem administra o sistema na empresa.',
        ],
      },
      {
        titulo: 'Não pedir a senha a quem fecha o navegador',
        passos: ['Em "Sessão", marque "Continuar dentro do sistema, sem pedir a senha". Vale para todos.'],
      },
    ],
    problemas: [
      {
        sintoma: 'A pessoa esqueceu a senha.',
        oQueFazer:
          'Quem entra com e-mail cria outra sozinho, na tela de entrada. Aos outros, abra a pessoa e dê uma "Nova senha provisória".',
      },
      {
        sintoma: 'Na lista, debaixo do nome, lê-se "falta abrir o link do e-mail".',
        oQueFazer:
          'A pessoa entra com esse e-mail depois de abrir o link que lá chegou, que vale três dias. Para mandar outro, abra a pessoa e aperte "Atualizar usuário e e-mail".',
      },
      {
        sintoma: 'O sistema diz que este acesso alcança mais do que o meu.',
        oQueFazer:
          'Quem administra só algumas empresas não dá as outras a ninguém. Marque só as suas em "Empresas que ela vê", ou peça a um administrador que veja todas.',
      },
    ],
  },
  {
    id: 'identidade-visual',
    titulo: 'Identidade Visual: o nome, a logo e as cores',
    resumo: 'Como a sua empresa aparece no sistema e em todos os papéis.',
    palavras: ['logo', 'marca', 'cor do sistema'],
    telas: ['identidade'],
    tarefas: [
      {
        titulo: 'Pôr a logo da empresa',
        passos: ['Preencha o "Nome de exibição".', 'Escolha a "Logo" e veja ao lado como fica.', 'Salve.'],
        dica: 'É com esse nome que a empresa fala com clientes. Sem ele, vale o da primeira empresa cadastrada.',
        fotos: [{ tela: 'geral:identidade-visual', passo: 1 }],
      },
    ],
  },
  {
    id: 'auditoria',
    titulo: 'Auditoria: quem mudou o quê',
    resumo: 'Quem incluiu, alterou ou excluiu cada registro, e o que havia antes.',
    palavras: ['log', 'histórico de mudanças', 'quem apagou'],
    telas: ['logs'],
    tarefas: [
      {
        titulo: 'Descobrir quem mudou um dado',
        passos: [
          'Escolha o período.',
          'Filtre pelo módulo, pela ação ou por quem fez, e abra a linha para ver o que mudou.',
        ],
      },
    ],
  },
  {
    id: 'espaco-de-arquivos',
    titulo: 'Espaço de arquivos: quanto a empresa ocupa',
    resumo: 'O espaço dos documentos e das fotos, e o que mais ocupa.',
    palavras: ['armazenamento', 'espaço em disco', 'fotos'],
    telas: ['arquivos'],
    tarefas: [
      {
        titulo: 'Ver o que ocupa mais espaço',
        passos: ['Veja o total no alto.', 'Em "O que ocupa espaço", os maiores vêm primeiro.'],
        fotos: [{ tela: 'geral:espaco-de-arquivos', passo: 2 }],
      },
    ],
  },
]
