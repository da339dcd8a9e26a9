/*
 * Holds the help articles of the sales area, as plain data with no logic: leads, proposals, the
 * proposal centre, cost sheets, comparison of shifts and commissions. Each article names the
 * screens it belongs to and the words that go with it, then explains tasks in steps and, where
 * needed, answers questions. The texts describe what other code does, so a change in a screen or
 * in a rule has to be carried here by hand.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The names in double quotes are the buttons, fields and sections as the person is told to look
 * for them, so renaming one on a screen leaves the step pointing to nothing. Some sentences repeat
 * rules of the client's link: accepting takes the lead to "Ganhou", and changing the link stops
 * the old one from opening. In this list `telas` holds the article's own `id`. `dica` and
 * `perguntas` can be left out, as the article on comparing shifts does with its questions.
 * `readonly` stops typed code from adding to the list or reordering it.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'vendas',
    titulo: 'CRM & Vendas: do primeiro contato ao contrato',
    resumo: 'Cada empresa que pode virar cliente, o que já se falou com ela e o que falta fazer.',
    palavras: ['lead', 'prospect', 'funil', 'oportunidade', 'cliente novo', 'follow-up', 'negociação'],
    telas: ['vendas'],
    tarefas: [
      {
        titulo: 'Cadastrar uma empresa interessada',
        passos: [
          'Aperte "Novo lead", escreva o nome da empresa e o contato de quem atendeu.',
          'Em "Próxima ação", diga o que fazer e em que dia: é isso que põe o lead na agenda.',
          'Aperte "Criar lead".',
        ],
        dica: 'Se o CNPJ já estiver no sistema, a tela mostra de quem é antes de você gravar.',
      },
      {
        titulo: 'Anotar uma ligação ou uma visita',
        passos: [
          'Abra o lead e, em "Histórico", escolha o tipo e escreva o que aconteceu.',
          'Se foi outro dia, troque "Agora" por "Ontem" ou "Outra data". Aperte "Registrar".',
          'O que estava marcado se resolve em "Já fiz", que já pergunta o que vem depois.',
        ],
      },
      {
        titulo: 'Mover o lead, ou registrar que se perdeu',
        passos: [
          'No painel do lead, escolha a "Etapa" nova. O sistema sugere a próxima ação.',
          'Em "Perdeu", escolha o motivo: é dele que sai "Por que perdemos", em "Agenda e números".',
        ],
        dica: 'Um lead fechado pode voltar: escolha uma etapa aberta, e o histórico continua.',
      },
      {
        titulo: 'Trazer uma lista de uma planilha',
        passos: [
          'Aperte "Importar planilha" e escolha o arquivo, com os nomes das colunas na primeira linha.',
          'Veja o que acontece com cada linha e, se um dado veio da coluna errada, abra "Conferir as colunas".',
          'Importe: só entram as linhas novas, em seu nome.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'De onde sai a previsão de fechamento?',
        resposta:
          'De cada valor estimado, contado pela chance de fechar. A chance é a do lead ou, sem ela, a da etapa, que um Admin muda em "Chance de cada etapa".',
      },
    ],
  },
  {
    id: 'propostas',
    titulo: 'Propostas: dos postos ao papel que o cliente lê',
    resumo: 'Diga os postos que o cliente pediu: o preço, o documento e a apresentação saem deles.',
    palavras: ['orçamento', 'cotação', 'preço do posto', 'desconto', 'apresentação comercial', 'enviar proposta'],
    telas: ['propostas'],
    tarefas: [
      {
        titulo: 'Fazer uma proposta',
        passos: [
          'Aperte "Nova proposta" e escolha o cliente. Se ele ainda não tem cadastro, escreva o nome e aperte "Criar cliente".',
          'Em "Os postos", diga a função, a quantidade e a escala, ou comece por "Partir de um modelo".',
          'O valor do mês e o que ainda falta ficam à vista, ao lado. O desconto se dá ali mesmo.',
          'Escreva a "Frase de abertura": é o que o cliente mais lê.',
          'Aperte "Salvar rascunho" para continuar depois, ou "Enviar proposta" quando estiver pronta.',
        ],
        dica: 'Quem começa por "Gerar proposta", no lead, já encontra o cliente e a cidade preenchidos.',
      },
      {
        titulo: 'Ver o que o cliente vai ler',
        passos: ['Na proposta, abra "Ações" e escolha "Ver o documento". Dali se imprime ou se guarda em PDF.'],
      },
      {
        titulo: 'Mandar a proposta e saber se o cliente leu',
        passos: [
          'Depois de enviar, abra a proposta e aperte "Copiar link" ou "Enviar por WhatsApp".',
          'Em "Como o cliente leu a apresentação" aparecem as aberturas e o tempo em cada slide.',
          'Se o link foi parar na mão errada, aperte "Trocar link": o antigo deixa de abrir.',
        ],
        dica: 'O cliente aceita ou recusa no próprio link, sem cadastro. Ao aceitar, o lead vai para "Ganhou".',
      },
      {
        titulo: 'Fazer o contrato da proposta aceita',
        passos: [
          'Na proposta, ou no lead, aperte "Criar contrato" e confira o "Primeiro dia de serviço": é dele que se cobra.',
          'Se o cliente já tem o posto, deixe marcado que o serviço continua nele: o contrato novo retém e vence como o que o posto tinha. Aperte "Confirmar".',
        ],
      },
      {
        titulo: 'Mudar um slide ou um texto só desta proposta',
        passos: [
          'Em "O que o cliente lê", aperte "Mudar os slides desta proposta". No estúdio, mude o que quiser e aperte "Salvar".',
          'Para um texto, abra "Mudar um texto só nesta proposta".',
          'Salve a proposta. As outras continuam com a apresentação e os textos da empresa.',
        ],
      },
      {
        titulo: 'Mudar os custos e as margens de todas as propostas',
        passos: [
          'Na lista, aperte "Parâmetros comerciais".',
          'Mude os tributos, os encargos, os vales ou o lucro, e aperte "Salvar parâmetros".',
        ],
        dica: 'Uma proposta já enviada não muda de preço.',
      },
    ],
    perguntas: [
      {
        pergunta: 'De que salário sai o preço?',
        resposta:
          'Da tabela de cargos. Com uma escolha em "Trazer de uma convenção", cada função que ela cobre passa a seguir o piso dela.',
      },
      {
        pergunta: 'Mudei uma proposta enviada. O cliente vê a mudança?',
        resposta:
          'Não. Ele continua a ler o que foi enviado, até você apertar "Enviar de novo". Uma proposta que ele aceitou não se envia outra vez: use "Duplicar".',
      },
      {
        pergunta: 'Por que o botão de enviar diz que há pendências?',
        resposta: 'Falta o preço de algum posto: a função não está na tabela de cargos, ou está sem salário.',
      },
    ],
  },
  {
    id: 'central-propostas',
    titulo: 'Central de propostas: o que toda proposta reaproveita',
    resumo: 'A apresentação da empresa, os modelos que o vendedor escolhe e os textos do documento.',
    palavras: ['estúdio', 'slides', 'apresentação comercial', 'modelo de proposta', 'textos padrão', 'portfólio'],
    telas: ['central-propostas'],
    tarefas: [
      {
        titulo: 'Pôr a cara da empresa na apresentação',
        passos: [
          'Em "Apresentações", aperte "Abrir no estúdio" na da empresa.',
          'Clique num texto do slide e escreva no painel, ou clique de novo e escreva no próprio slide.',
          'Em "Tema e formato", escolha o tema e a moldura que vai em todos os slides.',
          'Aperte "Salvar": as propostas novas já saem assim, e as enviadas não mudam.',
        ],
        dica: 'Uma foto entra por "Imagem", ou no lugar que o layout tem para ela. Para mudar a ordem dos slides, arraste-os na lista.',
      },
      {
        titulo: 'Ter uma apresentação para cada tipo de cliente',
        passos: [
          'Aperte "Novo modelo, cópia da empresa", diga o nome por que o vendedor o escolhe e aperte "Criar e abrir no estúdio".',
          'Mude o que for preciso e aperte "Salvar".',
        ],
      },
      {
        titulo: 'Mudar um texto das propostas',
        passos: [
          'Em "Textos da empresa", procure o texto e aperte o lápis.',
          'A proposta de exemplo, ao lado, mostra como ele sai.',
          'Aperte "Salvar os textos". Em "Histórico", dá para voltar a uma versão de antes.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'Por que um slide aparece com um triângulo de aviso?',
        resposta:
          'Algum texto não cabe no lugar dele, ou o slide não vai sair. Passe o mouse no triângulo para ler por quê.',
      },
    ],
  },
  {
    id: 'planilha-custo',
    titulo: 'Planilha de custo: do salário ao preço',
    resumo: 'Quanto custa um posto e por quanto se vende, com os encargos abertos como o comprador os confere.',
    palavras: ['composição de preço', 'formação de preço', 'encargos sociais', 'BDI', 'grupo A', 'margem'],
    telas: ['planilha-custo'],
    tarefas: [
      {
        titulo: 'Montar a planilha de um posto',
        passos: [
          'Aperte "Nova planilha", dê um nome a ela e escolha o cliente e o posto.',
          'Em "Funções", diga quem trabalha ali. O salário vem da tabela de cargos.',
          'Confira os encargos em "ver linhas", e o valor por dia dos vales.',
          'O preço do mês aparece embaixo e muda a cada tecla. Aperte "Salvar planilha".',
        ],
        dica: 'Com o posto escolhido, o DRE compara o que se prometeu com o que se entregou, e os benefícios ganham o orçado.',
      },
      {
        titulo: 'Mandar a planilha ao cliente',
        passos: ['Na lista, aperte "Imprimir" na linha da planilha: saem duas folhas, com a marca da empresa.'],
      },
    ],
    perguntas: [
      {
        pergunta: 'Por que alguns encargos estão em zero e travados?',
        resposta:
          'A empresa está marcada como do Simples Nacional, que não os recolhe. No papel eles continuam, com zero.',
      },
    ],
  },
  {
    id: 'comparar-escalas',
    titulo: 'Comparar escalas antes da proposta',
    resumo: 'O mesmo posto em cada escala: quantas pessoas pede, se a lei deixa, e qual custa menos.',
    palavras: ['12x36', '6x1', '5x2', 'quantas pessoas', 'dimensionamento', 'folguista'],
    telas: ['comparar-escalas'],
    tarefas: [
      {
        titulo: 'Achar a escala mais barata de um posto',
        passos: [
          'Em "Partir de um posto", escolha um que já existe, ou diga a função e o horário.',
          'Ligue e desligue as escalas e o que pesa no posto, como "Periculosidade".',
          'A coluna marcada com "Menor custo" é a mais barata das que cabem na lei.',
        ],
      },
      {
        titulo: 'Levar a escala para uma proposta',
        passos: [
          'Aperte "Levar" na coluna da escala: abre-se uma proposta nova, com as pessoas de cada turno, o começo do contrato e a convenção.',
          'Escolha o cliente e confira o resto. Se o total da proposta for outro, ela diz os dois e por quê.',
        ],
        dica: 'Para juntar outra função à mesma proposta, aperte nela "Comparar escalas": os postos que já tem ficam.',
      },
    ],
  },
  {
    id: 'comissoes',
    titulo: 'Comissões: quanto cada pessoa ganha pelo que vendeu',
    resumo: 'A conta de cada mês, tirada dos contratos e das faturas, e a despesa dela no Contas a Pagar.',
    palavras: ['comissão', 'vendedor', 'representante', 'percentual de venda', 'estorno'],
    telas: ['comissoes'],
    tarefas: [
      {
        titulo: 'Dizer quanto alguém ganha',
        passos: [
          'Aperte "Nova regra", escolha a pessoa, sobre o quê ela ganha e o percentual.',
          'Se um contrato foi negociado à parte, faça outra regra e escolha-o em "Contrato".',
          'Aperte "Salvar regra".',
        ],
        dica: 'Quem vendeu é quem cuidava do lead quando o contrato foi feito. Num contrato antigo, é quem está na regra dele.',
      },
      {
        titulo: 'Pagar a comissão do mês',
        passos: [
          'Escolha o mês no alto e confira as linhas de cada pessoa.',
          'Aperte "Lançar no Contas a Pagar". Se o mês mudar depois, "Atualizar lançamento" acerta a mesma despesa.',
        ],
      },
    ],
    perguntas: [
      {
        pergunta: 'E os meses que já passaram, quando mudo uma regra?',
        resposta:
          'A mudança vale do mês que está no alto da tela em diante; os de antes rendem o que rendiam, ainda que falte lançá-los.',
      },
      {
        pergunta: 'E o que chega depois de a comissão ser paga?',
        resposta:
          'Entra no mês seguinte, com o mês de onde veio. O mesmo acontece com um mês que fechou negativo por causa de estornos.',
      },
    ],
  },
]
