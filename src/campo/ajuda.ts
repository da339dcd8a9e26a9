/*
 * Holds the help articles for field work as plain data, with no logic: visits, checklists, service
 * orders, client tickets and the supervisor's own route. An article carries the words it can be
 * found by and the screens it belongs to, and breaks down into tasks. A task is a title with steps
 * in the order the person performs them, sometimes with a photo and a closing tip. The texts speak
 * to the person using the screen, so they must follow what the screens really show and allow.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The steps quote labels word for word, so a label renamed on a screen must be changed here too:
 * "Novo chamado" comes from the ticket list, and "Situação", "Resposta" and "Salvar" from the open
 * ticket. An `id` need not equal its screen: the article 'checklists' belongs to the screen
 * 'tarefas', and 'ordens-de-servico' to 'ordens-servico', so neither can be derived from the
 * other. A photo names its step by number, so adding or moving steps means checking `passo` as
 * well. The tip that clients open tickets matches the list, which offers the new ticket button to
 * the 'Cliente' role alone.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'visitas',
    titulo: 'Visitas / Rotas: a supervisão dos postos',
    resumo: 'As rotas dos supervisores, o que fizeram em cada posto e o relatório para o cliente.',
    palavras: ['supervisor', 'visita ao posto', 'relatório de visita'],
    telas: ['visitas'],
    tarefas: [
      {
        titulo: 'Planejar uma rota',
        passos: [
          'Aperte "Nova rota" e escolha o supervisor e o dia.',
          'Acrescente os postos. "Otimizar a ordem" põe os mais próximos em seguida.',
          'Diga o que ele faz em cada posto: o checklist, as fotos, o tempo mínimo.',
          'Aperte "Salvar rota".',
        ],
        fotos: [{ tela: 'geral:visitas', passo: 1 }],
      },
      {
        titulo: 'Passar a rota de quem está de férias',
        passos: [
          'Em "Hoje", abra a rota marcada com "supervisor fora hoje".',
          'Em "Supervisor", escolha quem a vai fazer, e aperte "Salvar rota".',
        ],
        dica: 'Ela aparece no telefone dessa pessoa, ainda que os postos sejam de outra região. Passe-a de volta quando o colega voltar.',
      },
      {
        titulo: 'Ver que postos estão sem visita',
        passos: ['Em "Período", escolha as datas.', 'Veja "Cobertura dos postos no período".'],
      },
    ],
  },
  {
    id: 'checklists',
    titulo: 'Checklists: conferir e corrigir',
    resumo: 'O que se confere em cada posto, o que foi feito hoje e o que falta corrigir.',
    palavras: ['lista de verificação', 'inspeção', 'plano de ação', 'não conformidade'],
    telas: ['tarefas'],
    tarefas: [
      {
        titulo: 'Fazer um checklist',
        passos: [
          'Em "Hoje", ache o checklist e toque em "Começar".',
          'Responda a cada item. Onde houver problema, fotografe e escreva o que viu.',
          'No telefone do posto, diga o seu nome em "Quem é você?".',
          'Toque em "Enviar o checklist". Sem sinal, ele sai sozinho quando a internet voltar.',
        ],
        dica: 'Pode sair no meio: as respostas ficam guardadas neste aparelho.',
      },
      {
        titulo: 'Criar um checklist',
        passos: [
          'Aperte "Novo checklist" e parta de um modelo pronto, ou comece em branco.',
          'Diga o que conferir em cada item e se a foto é obrigatória.',
          'Escolha o posto, os dias e até que hora, e aperte "Salvar modelo".',
        ],
        fotos: [{ tela: 'geral:checklists', passo: 1 }],
      },
      {
        titulo: 'Resolver um problema encontrado',
        passos: ['Em "Correções", abra o que está aberto.', 'Escreva "O que foi feito" e ponha a foto da correção.'],
      },
    ],
  },
  {
    id: 'ordens-de-servico',
    titulo: 'Ordens de serviço: do pedido ao aceite do cliente',
    resumo: 'Um serviço com lugar, prazo, equipe e passo a passo, até a assinatura de quem recebeu.',
    palavras: ['OS', 'manutenção', 'chamado técnico'],
    telas: ['ordens-servico'],
    tarefas: [
      {
        titulo: 'Abrir uma ordem',
        passos: [
          'Aperte "Nova ordem" e escolha o "Contrato": o lugar, a equipe e o passo a passo vêm preenchidos.',
          'Diga o "Início previsto" e o "Prazo final", e salve.',
        ],
        fotos: [{ tela: 'geral:ordens-de-servico', passo: 1 }],
      },
      {
        titulo: 'Entregar ao cliente',
        passos: [
          'Abra a ordem, aperte "Iniciar", marque o que foi conferido e ponha as fotos.',
          'Aperte "Pedir o aceite" e, com o cliente ao lado, "Concluir".',
          'Escreva quem recebeu, peça a nota e aperte "Assinar com o dedo": ele assina e o serviço está entregue.',
        ],
      },
    ],
  },
  {
    id: 'chamados',
    titulo: 'Chamados: os pedidos do cliente',
    resumo: 'O cliente pede algo sobre o posto dele e lê aqui a resposta.',
    palavras: ['reclamação', 'pedido do cliente', 'solicitação'],
    telas: ['chamados'],
    tarefas: [
      {
        titulo: 'Abrir um chamado',
        passos: [
          'Aperte "Novo chamado" e escolha o "Posto".',
          'Escreva "O que precisa" e "O que aconteceu".',
          'Aperte "Abrir chamado". A resposta aparece no próprio chamado.',
        ],
        fotos: [{ tela: 'geral:chamados', passo: 1 }],
        dica: 'Quem abre chamados é o cliente; a equipe da empresa responde.',
      },
      {
        titulo: 'Responder a um chamado',
        passos: ['Aperte o título do chamado.', 'Escreva a "Resposta", mude a "Situação" e aperte "Salvar".'],
        dica: 'O cliente lê a resposta no próprio chamado.',
      },
    ],
  },
  {
    id: 'minha-rota',
    titulo: 'Minha rota de visitas: o dia do supervisor',
    resumo: 'Os postos a visitar hoje e o que fazer em cada um, mesmo sem sinal.',
    palavras: ['visitar posto', 'supervisão', 'km do carro'],
    telas: ['minha-rota'],
    tarefas: [
      {
        titulo: 'Fazer a rota',
        passos: [
          'Toque em "Iniciar" e diga como você vai.',
          'Vá ao posto: dentro da cerca dele, os passos da visita se abrem.',
          'Faça o que a visita pede e escreva o "Resumo da visita".',
          'No último posto, a rota se encerra sozinha quando você sai.',
        ],
        fotos: [{ tela: 'geral:minha-rota', passo: 1 }],
        dica: 'Deixe a tela acesa durante a visita: é assim que o tempo no posto conta.',
      },
      {
        titulo: 'Encerrar sem completar',
        passos: [
          'Toque em "Encerrar a rota", escolha o motivo e explique.',
          'Toque em "Enviar à base": um colega decide.',
        ],
      },
    ],
  },
]
