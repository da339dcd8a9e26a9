/*
 * Holds the help articles for the operations screens, as plain data with no logic. Each article
 * names the screens it belongs to, extra search words, and tasks broken into ordered steps; some
 * add known problems with what to do about them. The text is written for the people who use the
 * screens, office staff in some articles and guards on their phones in others, so it speaks of
 * what they see and press.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The steps quote button and tab names as the screens show them, such as "Nova ronda", "Salvar
 * ronda" and "Dia a dia". Nothing ties these strings to the screens, so renaming a button there
 * means changing the step here too; the same goes for rules told in prose, like the 15 minutes
 * without a position. The id of an article is not always its screen: "equipe-no-mapa" belongs to
 * the screen "equipe-mapa". Photos follow the article's id, as in "geral:equipe-no-mapa", and the
 * articles for the phone have none.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'equipe-no-mapa',
    titulo: 'Equipe no mapa: onde cada um está',
    resumo: 'As pessoas em campo no mapa, e o que precisa de alguém agora.',
    palavras: ['localização', 'GPS', 'alarme', 'trajeto'],
    telas: ['equipe-mapa'],
    tarefas: [
      {
        titulo: 'Falar com alguém na rua',
        passos: [
          'Em "Equipe", escolha a pessoa.',
          'Escreva em "Mensagem para o celular" e aperte "Enviar". Ela fica na tela até a pessoa responder.',
          'Se é urgente, aperte "Disparar alarme": o celular toca até a pessoa confirmar.',
        ],
        fotos: [{ tela: 'geral:equipe-no-mapa', passo: 1 }],
      },
      {
        titulo: 'Ver por onde alguém passou',
        passos: ['Escolha a pessoa e o período.', 'Aperte "Ver o trajeto".'],
      },
    ],
    problemas: [
      {
        sintoma: 'A pessoa aparece em vermelho.',
        oQueFazer:
          'O celular dela não manda a posição há mais de 15 minutos. A posição só sai com a página aberta e a tela acesa.',
      },
    ],
  },
  {
    id: 'rondas',
    titulo: 'Rondas: programar e conferir as voltas',
    resumo: 'As voltas por pontos e os pontos base, com o que cada uma cumpriu.',
    palavras: ['ronda do vigilante', 'ponto base', 'baseamento', 'checkpoint', 'QR do ponto'],
    telas: ['rondas'],
    tarefas: [
      {
        titulo: 'Criar uma ronda',
        passos: [
          'Aperte "Nova ronda", dê um nome e escolha o posto.',
          'Em "Pontos", clique no mapa para marcar cada lugar.',
          'Em "Horários", diga a hora de cada volta. Sem horário, a ronda não aparece no celular do vigilante.',
          'Aperte "Salvar ronda".',
        ],
        fotos: [{ tela: 'geral:rondas', passo: 1 }],
        dica: 'Num lugar fechado, onde o GPS falha, imprima os códigos QR dos pontos.',
      },
      {
        titulo: 'Ver o que não foi cumprido',
        passos: [
          'Em "Dia a dia", escolha o dia e filtre por "Não realizadas".',
          'Toque no horário da volta para registrar o motivo.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'O responsável pela ronda está de férias ou de folga.',
        oQueFazer:
          'Não mude a ronda: nesses dias, quem está no turno do posto também a começa, e ela fica no nome dele.',
      },
    ],
  },
  {
    id: 'acompanhamento-ao-vivo',
    titulo: 'Acompanhamento ao vivo: as rondas da noite',
    resumo: 'O que acontece agora nas rondas, e o relatório para o cliente.',
    palavras: ['relatório de rondas', 'noite'],
    telas: ['acompanhamento-ao-vivo'],
    tarefas: [
      {
        titulo: 'Imprimir o relatório de um cliente',
        passos: ['Aperte "Relatório".', 'Escolha o cliente e as datas, e aperte "Abrir relatório".'],
        fotos: [{ tela: 'geral:acompanhamento-ao-vivo', passo: 1 }],
      },
    ],
  },
  {
    id: 'escoltas',
    titulo: 'Escoltas: planejar e seguir as missões',
    resumo: 'O caminho, a guarnição, as armas e os documentos de cada missão, e o que acontece na estrada.',
    palavras: ['escolta armada', 'carga', 'missão', 'guarnição'],
    telas: ['escoltas'],
    tarefas: [
      {
        titulo: 'Planejar uma missão',
        passos: [
          'Aperte "Nova missão" e preencha o cliente, a carga e a saída.',
          'Em "Caminho", marque no mapa a origem e o destino. Em "Guarnição", escolha a viatura, as pessoas, as armas e os coletes.',
          'Aperte "Salvar missão". A página dela se abre.',
          'Aperte "Traçar a rota" e resolva "O que falta para sair".',
        ],
        fotos: [{ tela: 'geral:escoltas', passo: 1 }],
      },
      {
        titulo: 'Responder a um alerta',
        passos: ['Abra o alerta e aperte "Assumi".', 'Resolva, escreva o que foi feito e aperte "Encerrar o alerta".'],
      },
    ],
  },
  {
    id: 'freelancers',
    titulo: 'Freelancers: quem cobre postos por diária',
    resumo: 'As pessoas pagas por dia, e os postos em que elas estão.',
    palavras: ['diarista', 'folguista'],
    telas: ['freelancers'],
    tarefas: [
      {
        titulo: 'Cadastrar um freelancer e pôr num posto',
        passos: [
          'Aperte "Novo freelancer", preencha os dados e salve. Com o CPF de quem já trabalhou aqui, a ficha dele volta.',
          'Na linha dele, aperte "Escalar", escolha o posto e os horários, e confirme.',
        ],
        fotos: [{ tela: 'geral:freelancers', passo: 1 }],
        dica: 'Quem cadastra é o RH; a operação escala.',
      },
    ],
  },
  {
    id: 'minha-ronda',
    titulo: 'Minha Ronda: fazer a volta pelo celular',
    resumo: 'Mostra as rondas do posto e marca cada ponto, mesmo sem sinal.',
    palavras: ['fazer ronda', 'começar a ronda', 'ler QR'],
    telas: ['minha-ronda'],
    tarefas: [
      {
        titulo: 'Fazer a ronda',
        passos: [
          'Toque na ronda da hora e confirme que é você.',
          'Vá a cada ponto: ele fica verde sozinho quando você chega.',
          'Num lugar fechado, toque em "Ler o QR do ponto".',
          'Viu algo errado? Toque em "Registrar alteração".',
        ],
        dica: 'Deixe a tela acesa: com o celular bloqueado, ninguém sabe onde você passou.',
      },
      {
        titulo: 'Render o colega no posto',
        passos: [
          'Na troca de turno, o telefone do posto pergunta quem está lá. Toque em "Dizer quem está".',
          'Escolha o seu nome e confirme que é você.',
        ],
      },
    ],
  },
  {
    id: 'minha-escolta',
    titulo: 'Minha escolta: a missão pelo celular',
    resumo: 'O que conferir antes de sair, o que avisar na estrada e como entregar a carga.',
    palavras: ['missão', 'pânico', 'entregar carga'],
    telas: ['minha-escolta'],
    tarefas: [
      {
        titulo: 'Sair, avisar e entregar',
        passos: [
          'Confirme a arma e o colete, e faça a vistoria do carro. A lista diz o que falta.',
          'O chefe da equipe inicia a missão.',
          'Na estrada, toque em "Passei por", "Parei" ou "Ocorrência".',
          'No destino, toque em "Entregar a carga" e colha a assinatura.',
        ],
        dica: 'Se perguntarem "Está tudo bem?", responda "Estou bem". O silêncio avisa a central.',
      },
    ],
  },
]
