/*
 * Holds the help for running and settling a night: event finance, the coordinator's app, the live
 * panel, door tablets, the night report, check-in and the supervisor's route. It is plain data in
 * the same article shape as the list in ajuda.ts, which spreads it at its end, and several
 * articles add perguntas for doubts that do not fit a step by step task. Keep the import going in
 * that one direction: if this module imported artigos back, the two constants would depend on each
 * other while loading.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The order here is the order in which these articles follow the others in the combined list.
 * Screens whose keys begin with 'eventos-campo' are divided among three articles: the app, the
 * report and the route. A shared prefix attaches nothing, so a new screen must be written in full
 * in the telas of the article that explains it. The payment texts lean on one another: a cancelled
 * remittance, a returned Pix and a payment made outside the file each send the reader to the bank
 * statement, so a change to one procedure calls for rereading the others.
 */
export const artigosDaNoite: readonly Artigo[] = [
  {
    id: 'financeiro-dos-eventos',
    titulo: 'Financeiro dos Eventos: quanto cada noite deixa e cobra',
    resumo: 'A margem de cada casa, as diárias que se pagam e as faturas das noites.',
    palavras: [
      'fatura do evento',
      'cobrar a casa',
      'margem da noite',
      'pix da casa',
      'pagar diárias',
      'retorno do banco',
    ],
    telas: ['eventos-financeiro'],
    tarefas: [
      {
        titulo: 'Pagar as diárias do período',
        passos: [
          'Abra "Diárias a pagar". Cada linha diz o que falta para pagá-la.',
          'Marque as pessoas, ou todas as prontas de uma vez, e aperte "Gerar o arquivo do banco".',
          'Confira a conta e o dia, aperte "Gerar o arquivo" e suba-o no internet banking.',
        ],
        dica: 'Quem trabalhou em duas noites recebe um Pix só.',
      },
      {
        titulo: 'Dar por pagas as diárias que não foram por arquivo',
        passos: [
          'Em "Diárias a pagar", marque quem já recebeu e aperte "Já paguei por fora". Quem não tem chave PIX tem este botão na linha dele.',
          'Diga o "Dia em que o dinheiro saiu" e "Como se pagou".',
          'Aperte "Dar por pagas".',
        ],
        dica: 'Só o Administrador vê este botão. No extrato, a linha deste pagamento só o confirma: não crie outra despesa.',
      },
      {
        titulo: 'Dar baixa com o retorno do banco',
        passos: [
          'Baixe o arquivo .RET no site do banco.',
          'Em "Remessas", aperte "Importar o retorno do banco". Quem o banco recusou volta sozinho para a fila.',
          'Para ver um a um, ou reparar um Pix, aperte "ver Pix a Pix".',
        ],
        dica: 'Importar, cancelar e liquidar são atos do Administrador.',
      },
      {
        titulo: 'Pagar de novo o Pix que o banco devolveu',
        passos: [
          'Confira no extrato que o dinheiro voltou.',
          'Em "Remessas", aperte "ver Pix a Pix" e marque a pessoa.',
          'Aperte "O dinheiro voltou" e escreva o que o extrato mostra. As diárias dela voltam a "Diárias a pagar".',
        ],
        dica: 'Só o Administrador vê este botão.',
      },
      {
        titulo: 'Cobrar as noites de uma casa',
        passos: [
          'Abra "Faturas" e aperte "Emitir fatura".',
          'Escolha o "Contratante". As noites encerradas que ainda não foram cobradas vêm marcadas.',
          'Confira o total e aperte "Emitir a fatura".',
          'Nas ações da fatura, escolha "Mandar por e-mail".',
        ],
        dica: 'Quando a casa assina o termo da noite, a fatura dela sai sozinha.',
      },
      {
        titulo: 'Dar baixa no que a casa pagou',
        passos: [
          'Nas ações da fatura, escolha "Dar baixa".',
          'Escreva o valor recebido: pode ser só uma parte.',
          'O que a casa contestou, e não vai pagar, vai em "Desconto".',
          'Em "Data do recebimento", ponha o dia em que o dinheiro entrou.',
          'Em "Conta", diga por onde entrou: o caixa em dinheiro, se a casa pagou à porta.',
        ],
        dica: 'Lançou por engano? "Desfazer a baixa", nas mesmas ações, tira todos os recebimentos da fatura.',
      },
    ],
    perguntas: [
      {
        pergunta: 'Tenho de lançar este dinheiro no Financeiro?',
        resposta:
          'Não. As faturas das casas e as diárias entram sozinhas na DRE, no DFC e no fluxo de caixa: lançadas outra vez, contariam em dobro.',
      },
      {
        pergunta: 'Cancelei uma remessa. O banco ainda a paga?',
        resposta:
          'Se o arquivo já tinha sido enviado, pode pagar: cancelar aqui não o tira do banco. Por isso o sistema pergunta, antes de as mesmas diárias irem noutro arquivo, se "O banco não pagou". Confira no extrato.',
      },
      {
        pergunta: 'A fatura diz que a noite soma outro valor. Por quê?',
        resposta:
          'Um check-in feito sem internet chegou depois de ela sair. Cancele-a e emita outra, ou ponha a diferença exata em "Acréscimo" na próxima fatura da casa: o aviso some.',
      },
      {
        pergunta: 'A fatura saiu errada. E agora?',
        resposta:
          'Escolha "Cancelar" nas ações dela: as noites voltam para a fila. Corrija o evento e emita outra. O número da cancelada não se repete. Se a casa já tinha pago uma parte, a janela da nova diz quanto descontar.',
      },
    ],
  },
  {
    id: 'app-de-eventos',
    titulo: 'App de eventos: a noite no celular do coordenador',
    resumo: 'A agenda e a equipe das próximas noites, quem está na casa, o relatório, o termo e a rota das casas.',
    palavras: [
      'aplicativo de eventos',
      'coordenador do evento',
      'convite no grupo',
      'refazer rosto',
      'termo no celular',
    ],
    telas: [
      'eventos-campo',
      'eventos-campo-agenda',
      'eventos-campo-criar',
      'eventos-campo-escala',
      'eventos-campo-ordem-chegada',
      'eventos-campo-termo',
      'eventos-campo-rosto',
      'eventos-campo-bi',
    ],
    tarefas: [
      {
        titulo: 'Fechar a equipe de uma noite',
        passos: [
          'No cartão da noite, aperte "Convite" e cole o texto no grupo.',
          'Aperte "Equipe": quem se ofereceu espera ali. Escolha "Escalar" ou "Dispensar".',
          'Aperte "Copiar a equipe" e cole a lista no grupo.',
        ],
      },
      {
        titulo: 'Colher as assinaturas do termo',
        passos: [
          'Aperte "Abrir a noite" e depois "Termo".',
          'Em "Mandar o link à casa", o responsável dela assina pelo celular.',
          'Em "Assinar agora", você assina pela empresa.',
        ],
        dica: 'A casa só assina depois que a noite está encerrada.',
      },
    ],
  },
  {
    id: 'eventos-ao-vivo',
    titulo: 'Eventos ao vivo: a noite de agora e as que passaram',
    resumo: 'Quem está na casa, o que pede atenção, e quanto as noites deixaram.',
    palavras: ['quem está na casa', 'resultado dos eventos', 'ranking das casas', 'painel da noite'],
    telas: ['eventos-aovivo'],
    tarefas: [
      {
        titulo: 'Acompanhar uma noite',
        passos: [
          'Abra "Agora". Cada evento em operação mostra as entradas e as saídas por hora.',
          'Quem ficou sem check-out depois do fim aparece pelo nome: registre ou justifique a saída em "Eventos".',
        ],
      },
      {
        titulo: 'Comparar as casas e as funções',
        passos: ['Abra "No período" e escolha os dias.', 'Veja "Lucro por casa" e "Lucro por função".'],
        dica: 'Só quem pode ver os valores dos eventos vê dinheiro aqui.',
      },
    ],
  },
  {
    id: 'aparelhos-de-check-in',
    titulo: 'Aparelhos de Check-in: o tablet de cada porta',
    resumo: 'Cria o tablet da porta de uma casa, mostra o ID e o código dele e diz se está no ar.',
    palavras: ['tablet da porta', 'quiosque de eventos', 'parear tablet', 'check-in facial'],
    telas: ['eventos-aparelhos'],
    tarefas: [
      {
        titulo: 'Pôr um tablet na porta',
        passos: [
          'Aperte "Novo aparelho", dê um nome, escolha a casa e aperte "Criar aparelho".',
          'No tablet, abra a página de pareamento e digite o "ID" e o "Código" que aparecem.',
          'Antes de a equipe chegar, confira aqui se ele está "Conectado" e com bateria.',
        ],
        dica: 'A porta abre sozinha quatro horas antes da chegada da equipe.',
      },
      {
        titulo: 'Tirar do ar um tablet perdido',
        passos: ['Abra o aparelho e aperte "Desativar".', 'Para voltar, aperte "Reativar" e pareie o tablet de novo.'],
      },
    ],
    perguntas: [
      {
        pergunta: 'A internet da casa caiu. A equipe ainda entra?',
        resposta:
          'Sim. O tablet guarda as entradas, as saídas e as substituições e as manda quando a rede voltar. Não o recarregue à toa, e não o desative antes disso. Se algo mudou no escritório enquanto isso, o cartão do evento diz quem conferir antes de pagar.',
      },
      {
        pergunta: 'Quem pode autorizar alguém que não está na escala?',
        resposta:
          'Os prestadores marcados como autorizadores em "Prestadores", e quem tem acesso de administração ou de operação com o rosto cadastrado. Ninguém autoriza a própria entrada.',
      },
    ],
  },
  {
    id: 'relatorio-da-noite',
    titulo: 'Relatório da noite: o que a casa recebe depois do evento',
    resumo: 'Preencher pelo celular, fechar, mandar à casa e corrigir sem perder a versão enviada.',
    palavras: [
      'livro de ocorrências',
      'achados e perdidos',
      'relatório do evento',
      'corrigir relatório',
      'foto da equipe',
    ],
    telas: ['eventos-campo-relatorio', 'eventos-campo-ocorrencias'],
    tarefas: [
      {
        titulo: 'Registrar uma ocorrência',
        passos: [
          'Abra a noite e escolha "Ocorrências".',
          'Escreva o que aconteceu, tire a "Foto da ocorrência" e aperte "Registrar ocorrência".',
        ],
        dica: 'O registro não se edita. Para corrigir, aperte "Retificar": os dois textos ficam.',
      },
      {
        titulo: 'Fechar o relatório e mandar à casa',
        passos: [
          'Em "Relatório", abra cada etapa. O que você escreve se grava sozinho.',
          'Aperte "Confirmar o efetivo" e "Assinar o relatório": sem isso ele não fecha.',
          'Aperte "Fechar o relatório" e depois "Mandar o link", ou "Mandar por e-mail".',
        ],
      },
      {
        titulo: 'Corrigir um relatório já enviado',
        passos: [
          'Aperte "Reabrir para correção" e escreva o motivo.',
          'Corrija e aperte "Concluir a correção". O mesmo link passa a mostrar a versão nova.',
        ],
        dica: 'Até você concluir, a casa continua vendo a versão que recebeu. Na lista, "Mudou depois" é uma noite que pede isto: um check-in ou uma ocorrência só chegou com o relatório já fechado, ou a equipe mudou.',
      },
    ],
  },
  {
    id: 'checkin-do-evento',
    titulo: 'Check-in do evento: receber a equipe sem o tablet da porta',
    resumo: 'A entrada pelo rosto na câmera deste aparelho, quem está na casa, e o cadastro de quem chega sem ficha.',
    palavras: ['quem está na casa', 'cadastro rápido', 'lista da equipe', 'conferência da casa'],
    telas: ['eventos-checkin'],
    tarefas: [
      {
        titulo: 'Registrar a entrada de quem chega',
        passos: [
          'Aperte "Abrir a câmera" e peça à pessoa que olhe para ela.',
          'Espere a frase que diz a hora em que ela entrou.',
        ],
        dica: 'Valem as regras da porta. A substituição, que alguém autoriza com o rosto, só se faz no tablet.',
      },
      {
        titulo: 'Cadastrar quem não tem ficha',
        passos: [
          'Aperte "Cadastro rápido", escreva o nome, o CPF e a chave PIX, e aperte "Cadastrar" com a pessoa diante da câmera.',
          'Aperte "Escalar mais alguém" e ponha-a na equipe da noite: só então ela entra.',
        ],
        dica: 'O cadastro fica provisório até o RH completar o endereço e os documentos.',
      },
      {
        titulo: 'Imprimir a equipe da noite',
        passos: [
          'Em "Quem está na casa", escolha quem mostrar.',
          'Aperte "Imprimir" e escolha o papel. A "Lista para a casa" leva os CPFs mascarados.',
        ],
      },
    ],
  },
  {
    id: 'rota-da-noite',
    titulo: 'Rota da noite: passar nas casas com o telefone',
    resumo: 'O telefone marca sozinho quando você chega a cada casa e quando sai; as tarefas se provam com uma foto.',
    palavras: ['supervisor da noite', 'visitar as casas', 'chegada por GPS'],
    telas: ['eventos-campo-rota'],
    tarefas: [
      {
        titulo: 'Fazer a rota',
        passos: [
          'Aperte "Iniciar a rota" e deixe esta tela aberta: é ela que marca as chegadas.',
          'Em cada casa, toque em cada tarefa para a fotografar.',
          'Viu alguma coisa? Aperte "Anotar alguma coisa desta casa".',
        ],
        dica: 'Quem sai antes do tempo combinado é avisado, e a central vê em "Eventos ao vivo".',
      },
    ],
    perguntas: [
      {
        pergunta: 'Fiquei sem sinal. Perdi a rota?',
        resposta: 'Não. O telefone guarda as chegadas, as fotos e as anotações, e manda tudo quando a rede voltar.',
      },
    ],
  },
]
