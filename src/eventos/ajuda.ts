/*
 * Holds the written help for the office side of the events area: the agenda, venues, clients,
 * prices, workers, suppliers, gate, routes, links and settings. It is plain data with no logic.
 * Each article ties a subject to screen keys in telas, then explains it through tasks made of
 * ordered steps, with photos, tips and known problems where they apply. The articles written here
 * come first and those imported from ajudaDaNoite are spread after them, so a reader of artigos
 * gets one flat list and need not know that the text lives in two places.
 */
import type { Artigo } from '@/data/salas/artigo'
import { artigosDaNoite } from './ajudaDaNoite'

/**
 * Each id has to stay unique across this list and the spread one, and some are close:
 * 'rotas-da-noite' here plans a route, while 'rota-da-noite' in the other list is about following
 * one. No screen key is repeated between articles. In this list the first task of each article has
 * a photo whose key is 'geral:' plus the article id, as in 'geral:prestadores', so renaming an id
 * means looking at its photo key too. Button names inside the steps are copied text, so a renamed
 * button must be changed here by hand.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'eventos',
    titulo: 'Eventos: a agenda das noites',
    resumo: 'Cada noite com as vagas, a equipe, os convites, as presenças e o pagamento das diárias.',
    palavras: ['festa', 'show', 'diária', 'equipe da noite', 'convite'],
    telas: ['eventos'],
    tarefas: [
      {
        titulo: 'Criar um evento e chamar a equipe',
        passos: [
          'Aperte "Novo evento" e escolha o local, a data e os horários.',
          'Em "Vagas", diga quantas pessoas de cada função. Os valores vêm da tabela de preços.',
          'Em "Equipe", ponha as pessoas, ou mande o convite para elas se oferecerem.',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:eventos', passo: 1 }],
        dica: 'Uma equipe que se repete se guarda em "Salvar como modelo". Quem não vê os valores dos eventos cria as noites no "App de eventos".',
      },
      {
        titulo: 'Encerrar a noite e pagar as diárias',
        passos: [
          'Nas ações do evento, resolva as saídas que faltam em "Justificar uma saída".',
          'Escolha "Encerrar".',
          'Escolha "Pagar as diárias": sai um arquivo para o banco.',
        ],
      },
    ],
  },
  {
    id: 'casas-de-evento',
    titulo: 'Casas: os lugares dos eventos',
    resumo: 'Cada lugar em que há eventos, com o endereço, a porta no mapa e o contato.',
    palavras: ['local do evento', 'casa de show', 'endereço'],
    telas: ['eventos-locais'],
    tarefas: [
      {
        titulo: 'Cadastrar uma casa',
        passos: [
          'Aperte "Nova casa" e preencha o nome, o endereço e o "Contratante".',
          'Clique no mapa onde fica a porta: é ali que o check-in vale.',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:casas-de-evento', passo: 1 }],
      },
    ],
  },
  {
    id: 'contratantes-de-evento',
    titulo: 'Contratantes: quem paga pelos eventos',
    resumo: 'As casas e produtoras, quem recebe a fatura e quem recebe o relatório da noite.',
    palavras: ['produtora', 'cliente do evento'],
    telas: ['eventos-clientes'],
    tarefas: [
      {
        titulo: 'Cadastrar um contratante',
        passos: [
          'Aperte "Novo contratante" e preencha o nome, o CNPJ e o e-mail que recebe a fatura.',
          'Em "Pessoas da casa (WhatsApp)", diga quem "Recebe o relatório da noite" e quem "Recebe a fatura".',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:contratantes-de-evento', passo: 1 }],
      },
    ],
  },
  {
    id: 'precos-de-evento',
    titulo: 'Tabela de preços: quanto vale cada função',
    resumo: 'O que se cobra e o que se paga por função. O preço de um contratante vale antes do geral.',
    palavras: ['valor da diária', 'cobrança do evento'],
    telas: ['eventos-precos'],
    tarefas: [
      {
        titulo: 'Criar um preço',
        passos: [
          'Aperte "Novo preço" e escolha a "Função".',
          'Preencha os valores. Se são só de um cliente, escolha o "Contratante".',
          'Salve.',
        ],
        fotos: [{ tela: 'geral:precos-de-evento', passo: 1 }],
      },
    ],
  },
  {
    id: 'prestadores',
    titulo: 'Prestadores: quem trabalha nos eventos',
    resumo: 'A ficha de cada prestador: o rosto para a porta, a chave PIX, os documentos e o que já trabalhou.',
    palavras: ['freelancer de evento', 'segurança de evento', 'chave pix', 'foto do rosto', 'book'],
    telas: ['prestadores'],
    tarefas: [
      {
        titulo: 'Cadastrar um prestador',
        passos: [
          'Aperte "Novo prestador" e preencha o nome, o CPF e o telefone.',
          'Em "Trabalho", escolha as funções; em "Pagamento", a chave PIX.',
          'Aperte "Salvar e tirar a foto": é o rosto que a porta reconhece.',
        ],
        fotos: [{ tela: 'geral:prestadores', passo: 1 }],
        dica: 'O link de cadastro, em "Links de eventos", deixa a própria pessoa preencher tudo.',
      },
      {
        titulo: 'Emitir o recibo das diárias',
        passos: [
          'Abra a ficha da pessoa e aperte "Emitir recibo".',
          'Escolha as diárias que entram e aperte "Abrir o recibo".',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'A pessoa tenta se cadastrar pelo link e lê que o cadastro não foi aceito.',
        oQueFazer:
          'Alguém o recusou. Para ela tentar outra vez, abra "Cadastros não aceitos", no alto da tela, e aperte "Liberar".',
      },
      {
        sintoma: 'A pessoa é MEI, e o INSS é descontado da diária dela.',
        oQueFazer:
          'Na ficha, abra "Dados para o recibo": o que ela disse no cadastro já está preenchido. Confira e salve, antes de pagar.',
      },
      {
        sintoma: 'A pessoa pediu para trocar a chave PIX pelo link.',
        oQueFazer: 'A troca espera no alto da tela. Até alguém decidir, o pagamento segue na chave antiga.',
      },
      {
        sintoma: 'A diária fica de fora da remessa: "a chave PIX é outro CPF: confira na ficha".',
        oQueFazer:
          'O CPF foi corrigido e a chave ficou com o número antigo. Confira o CPF com a pessoa, abra a ficha e, em "Pagamento", aperte "Usar o CPF desta ficha".',
      },
    ],
  },
  {
    id: 'fornecedores-do-evento',
    titulo: 'Fornecedores do evento: som, bar, limpeza',
    resumo: 'As empresas que mandam gente para o evento, a equipe de cada uma e as credenciais da noite.',
    palavras: ['credencial', 'terceirizado', 'equipe do fornecedor'],
    telas: ['eventos-fornecedores'],
    tarefas: [
      {
        titulo: 'Credenciar a equipe de um fornecedor',
        passos: [
          'Aperte "Novo fornecedor" e preencha a empresa e o responsável.',
          'Aperte "Copiar link da equipe" e mande a ele: ele mesmo cadastra as pessoas.',
          'Em "Credenciais", escolha o evento, marque as pessoas e aperte "Credenciar".',
        ],
        fotos: [{ tela: 'geral:fornecedores-do-evento', passo: 1 }],
      },
    ],
  },
  {
    id: 'portaria-dos-fornecedores',
    titulo: 'Portaria dos fornecedores: quem entra e quem sai',
    resumo: 'Na porta do evento, registra a entrada e a saída de quem tem credencial.',
    palavras: ['credencial na porta', 'QR da credencial'],
    telas: ['eventos-portaria'],
    tarefas: [
      {
        titulo: 'Registrar uma entrada',
        passos: [
          'Escolha o "Evento".',
          'Leia o QR da credencial no celular da pessoa, ou busque pelo nome, pela empresa ou pela placa.',
        ],
        fotos: [{ tela: 'geral:portaria-dos-fornecedores', passo: 1 }],
        dica: 'O QR muda a cada 30 segundos: uma foto dele não vale.',
      },
    ],
  },
  {
    id: 'rotas-da-noite',
    titulo: 'Rotas da noite: por que casas o supervisor passa',
    resumo: 'A ordem das casas que o supervisor visita numa noite, e o que ele confere em cada uma.',
    palavras: ['supervisão de evento', 'visita à casa'],
    telas: ['eventos-rotas'],
    tarefas: [
      {
        titulo: 'Montar uma rota',
        passos: [
          'Aperte "Nova rota", dê um nome e escolha quem vai e a noite.',
          'Ponha as casas, na ordem, e o que fazer em cada uma.',
          'Aperte "Salvar rota".',
        ],
        fotos: [{ tela: 'geral:rotas-da-noite', passo: 1 }],
      },
    ],
  },
  {
    id: 'links-de-eventos',
    titulo: 'Links de eventos: para a equipe se cadastrar',
    resumo: 'Os endereços por onde os prestadores se cadastram e corrigem os dados.',
    palavras: ['link de cadastro', 'atualizar cadastro'],
    telas: ['eventos-links'],
    tarefas: [
      {
        titulo: 'Mandar o link de cadastro',
        passos: [
          'Em "Links públicos de cadastro", copie o endereço e mande a quem vai trabalhar.',
          'Se ainda não há um, crie: ele vale até alguém o revogar ali mesmo.',
        ],
        fotos: [{ tela: 'geral:links-de-eventos', passo: 1 }],
      },
    ],
  },
  {
    id: 'cargos-e-mensagens',
    titulo: 'Cargos & Mensagens: os ajustes dos eventos',
    resumo: 'O que o cadastro exige, os textos dos e-mails e do relatório da noite, e as regras da porta.',
    palavras: ['texto do e-mail', 'campo obrigatório', 'CNV vencida'],
    telas: ['eventos-mensagens'],
    tarefas: [
      {
        titulo: 'Mudar o que o cadastro pede',
        passos: ['Vá a "Cargos e cadastro".', 'Marque os dados obrigatórios, ou acrescente uma pergunta sua, e salve.'],
        fotos: [{ tela: 'geral:cargos-e-mensagens', passo: 1 }],
      },
    ],
  },
  ...artigosDaNoite,
]
