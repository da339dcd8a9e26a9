/*
 * Holds the help articles for the dashboard, wall television, Gestor and executive summary screens
 * as plain data, with no logic. An article ties itself to screens through the keys in telas, then
 * gives step-by-step tasks and, where useful, questions and problems with what to do. The texts
 * quote buttons and tabs word for word: "Salvar o painel", "Modelos" and "Histórico" are labels in
 * the panel editor's bar, so renaming one there means changing it here too. They also tell readers
 * how those screens behave, so a change in behaviour can make an article wrong without any type
 * error.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The id is the article's own name and need not match a screen key: "inicio" covers the screen
 * "dashboard", "minhas-pendencias" covers "gestor-caixa", and "televisao" covers both "painel-tv"
 * and "layout-tv". The entries in palavras add terms a reader may use that the title lacks, such
 * as "telão" or "sino", and are written in lower case. Steps in passos are in the order they must
 * be done, for example choosing a role before giving it a panel. The fields dica, perguntas and
 * problemas are left out where there is nothing to say, rather than filled with empty values.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'inicio',
    titulo: 'Início: o que precisa de alguém hoje',
    resumo: 'Os cartões da tela inicial, ao vivo. Cada papel vê os seus.',
    palavras: ['dashboard', 'painel', 'tela inicial', 'cartão', 'indicadores'],
    telas: ['dashboard'],
    tarefas: [
      {
        titulo: 'Ler a operação do dia',
        passos: [
          'Um cartão vermelho ou amarelo pede alguém. O link no alto dele leva à tela em que se resolve.',
          'Os que não têm novidade ficam contados embaixo, e voltam sozinhos.',
          'Se há cartões que falam de um mês inteiro, "Mês dos indicadores" diz qual.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'Por que um colega vê cartões que eu não vejo?',
        resposta: 'Cada cartão só aparece a quem pode ler os dados dele. O administrador escolhe os outros.',
      },
      {
        pergunta: 'A minha tela só mostra o ponto de hoje e os avisos. Está certo?',
        resposta: 'Sim, para quem entra como colaborador. O resto do que você faz está no menu, em "Meu espaço".',
      },
    ],
    problemas: [
      {
        sintoma: 'Um cartão diz que não conseguiu ler.',
        oQueFazer: 'Veja se há internet. Ele se acerta sozinho quando ela volta, e até lá não mostra número nenhum.',
      },
    ],
  },
  {
    id: 'painel-inicial',
    titulo: 'Painel Inicial: arrumar os cartões de cada papel',
    resumo: 'O que cada um vê ao entrar, em que ordem e de que tamanho.',
    palavras: ['arrumar', 'cartão', 'cores', 'modelo', 'quem vê'],
    telas: ['painel-inicial'],
    tarefas: [
      {
        titulo: 'Arrumar os cartões',
        passos: [
          'Arraste um cartão para o lado de outro. No teclado, as setas o movem e, com Shift, mudam a largura.',
          'Escolha um cartão para mudar o título, o tamanho, a empresa e quem o vê.',
          'Aperte "Salvar o painel". Quem está com o início aberto vê a mudança na hora.',
        ],
        dica: 'Em "Modelos" há painéis prontos para começar.',
      },
      {
        titulo: 'Dar a um papel um painel só dele',
        passos: ['Escolha o papel no alto da tela.', 'Dê a ele um painel próprio, arrume e salve.'],
        dica: 'Com "Tirar o painel próprio", ele volta a ver o geral.',
      },
      {
        titulo: 'Voltar a um painel de antes',
        passos: ['Abra o "Histórico" e escolha "Carregar no editor".', 'Confira e salve.'],
      },
    ],
  },
  {
    id: 'televisao',
    titulo: 'Televisão: a operação na parede',
    resumo: 'Os painéis que ficam ligados numa televisão, sem ninguém tocar neles.',
    palavras: ['tv', 'parede', 'monitor', 'telão', 'tela cheia'],
    telas: ['painel-tv', 'layout-tv'],
    tarefas: [
      {
        titulo: 'Montar um painel',
        passos: [
          'Em Layout da TV, aperte "Novo painel" e escolha de onde começar.',
          'Arraste os blocos para a parede e puxe as bordas para mudar o tamanho.',
          'Com mais de uma tela, elas se revezam: diga em "Segundos no ar" quanto dura cada uma.',
          'Salve. A televisão que já mostra este painel muda na hora.',
        ],
        dica: 'Só um Admin monta painéis.',
      },
      {
        titulo: 'Ligar a televisão',
        passos: [
          'Crie um usuário que só pode ver o Painel TV, e entre com ele no navegador da televisão.',
          'Abra o endereço do painel e aperte "Tela cheia".',
        ],
        dica: 'Este usuário só lê o que os cartões mostram, e quem passar pela televisão não muda nada.',
      },
    ],
    problemas: [
      {
        sintoma: 'Uma tela do painel não aparece.',
        oQueFazer: 'Nenhum bloco dela tem novidade agora. Ela volta sozinha assim que tiver.',
      },
    ],
  },
  {
    id: 'minhas-pendencias',
    titulo: 'Minhas pendências: o que o Gestor achou para você',
    resumo: 'O sino no alto conta o que espera por você, e leva a cada uma.',
    palavras: ['sino', 'cobrança', 'gestor', 'pendente', 'dispensar'],
    telas: ['gestor-caixa'],
    tarefas: [
      {
        titulo: 'Resolver uma pendência',
        passos: [
          'Aperte no sino, no alto da tela.',
          'Em "Resolver", abra a tela em que o registro está, e acerte-o.',
          'A cobrança fecha sozinha na próxima rodada do setor.',
        ],
        dica: 'Se ela não é sua, responda "Não é comigo": o administrador vê, e troca a quem cobrar.',
      },
    ],
    problemas: [
      {
        sintoma: 'Já resolvi, e a pendência continua aqui.',
        oQueFazer: 'Ela fecha na próxima rodada. Se ficar depois disso, o registro ainda está pendente na tela dele.',
      },
    ],
  },
  {
    id: 'gestor-ia',
    titulo: 'Gestor com IA: quem cobra o que ficou para trás',
    resumo: 'Liga o Gestor em cada setor, e diz quando roda, a quem cobra e quem lê o relatório.',
    palavras: ['inteligência artificial', 'ia', 'relatório', 'cobrança automática', 'régua'],
    telas: ['gestor-ia'],
    tarefas: [
      {
        titulo: 'Ligar um setor',
        passos: [
          'Na aba "Setores", escolha o setor e marque "Ligado".',
          'Escolha a hora, os dias e quem lê o relatório, e salve.',
          'Para não esperar pela hora, aperte "Rodar agora" na "Visão geral".',
        ],
        dica: 'Em "Trocar" escolhe-se a quem cobrar cada assunto. Sem escolha, vai a todos do papel do setor. O que só espera por quem está de férias vai também a quem trabalha.',
      },
    ],
    perguntas: [
      {
        pergunta: 'O que vai para a IA?',
        resposta:
          'Só contagens, dias e totais de cada assunto, os textos da "Base de cargos" e as "Orientações da casa". Nunca o nome de alguém que esteja num registro.',
      },
    ],
    problemas: [
      {
        sintoma: 'O relatório veio em lista, sem o texto da IA.',
        oQueFazer: 'O motivo está no alto dele. As cobranças saem na mesma.',
      },
    ],
  },
  {
    id: 'bi-executivo',
    titulo: 'BI Executivo: o dinheiro num olhar',
    resumo: 'O que entrou, o que falta entrar, o que venceu, e quanto sobrou de cada noite de eventos.',
    palavras: ['resultado', 'lucro', 'recebido', 'vencido', 'resumo'],
    telas: ['bi-executivo'],
    tarefas: [
      {
        titulo: 'Ver de onde vem um valor',
        passos: [
          'Escolha o período no alto.',
          'Aperte em "Recebido, com eventos", "A receber" ou "Vencido": a lista embaixo é a que dá aquele total.',
        ],
        dica: 'Em "Exportar" sai um papel com o mesmo resumo.',
      },
    ],
  },
]
