/*
 * Supplies the in-app help for the staff, client and company screens as one constant array, with
 * no logic and no state of its own. An article ties itself to screens through `telas` and carries
 * search words, step-by-step tasks and, where needed, questions and problems with their remedies.
 * The text describes behaviour that is enforced elsewhere, partly by the write rules in
 * `acesso.ts`, so a change to those rules can leave an instruction wrong without any type error.
 * Button and field names are quoted inside plain strings, so renaming one on a screen means
 * searching for it here too.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Keep each `id` unique, but don't treat `telas` as a key: 'funcionarios' appears under both
 * 'colaboradores' and 'rescisao', so a lookup by that screen must accept two articles. In `fotos`,
 * the part after "geral:" repeats the article's `id`, and `passo` refers to a position in the
 * `passos` of the same task, so inserting or reordering steps can shift the picture to the wrong
 * one. The order of `passos` matters in itself: in 'rescisao' the last day is saved before the
 * settlement is confirmed, because once `rescisaoId` is set `respeitaARescisao` refuses a changed
 * `desligamentoEm`. `readonly` guards the array only at compile time.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'colaboradores',
    titulo: 'Colaboradores: a ficha de cada pessoa',
    resumo:
      'A ficha reúne o que a empresa sabe de uma pessoa: documentos, contrato, escala, benefícios, férias e saída. A folha, a escala e o ponto leem tudo daqui.',
    palavras: ['admissão', 'contratação', 'funcionário', 'cadastro', 'ficha'],
    telas: ['funcionarios'],
    tarefas: [
      {
        titulo: 'Admitir uma pessoa',
        passos: [
          'Aperte "Novo colaborador".',
          'Preencha "Nome completo" e "CPF". Se a pessoa já passou pela empresa, o sistema mostra a ficha antiga: abra essa em vez de criar outra.',
          'Na parte "Contrato", diga a empresa, o cargo, o dia em "Admissão" e o posto: o horário e os dias de trabalho vêm com ele.',
          'Aperte "Cadastrar". A pessoa entra na escala e pode bater ponto no mesmo dia.',
        ],
        fotos: [{ tela: 'geral:colaboradores', passo: 1 }],
        dica: 'Cadastre antes do primeiro dia de trabalho: o eSocial pede a admissão na véspera.',
      },
      {
        titulo: 'Deixar uma pessoa bater ponto pelo celular',
        passos: [
          'Abra a ficha da pessoa. Na parte "Identificação", em "Acesso ao aplicativo", preencha o "Login (sem e-mail)" e a "Senha inicial (mín. 6)" e aperte "Criar acesso ao aplicativo".',
          'Aperte "Biometria facial" e tire a foto do rosto dela.',
          'Aperte "Copiar" e mande-lhe o endereço, o login e a senha.',
          'No celular, ela abre o endereço, entra e escolhe "Bater ponto".',
        ],
        dica: 'Só um administrador cria o acesso. Sem o rosto cadastrado, ninguém bate o ponto.',
      },
      {
        titulo: 'Corrigir os dados de uma pessoa',
        passos: [
          'Busque pelo nome, pela matrícula ou pelo cargo e aperte o nome da pessoa.',
          'Escolha a parte da ficha: "Dados pessoais", "Endereço", "Contrato" ou outra.',
          'Mude o que for preciso. Se aparecer "Desde quando?", diga se isto mudou, e a partir de que dia, ou se sempre foi assim: é o que deixa certos os meses de antes.',
          'Aperte "Salvar".',
        ],
        dica: 'Em "Histórico" se vê quem mudou cada dado, e quando.',
      },
      {
        titulo: 'Imprimir a ficha de registro',
        passos: [
          'Abra a ficha da pessoa e aperte "Imprimir".',
          'Escolha "Ficha de registro — via do RH" ou, sem os dados de pagamento, "Ficha de registro — via da operação".',
        ],
      },
      {
        titulo: 'Dar uma advertência ou uma suspensão',
        passos: [
          'Abra a ficha da pessoa, aperte "Imprimir" e escolha "Medida disciplinar…".',
          'Escolha a "Medida", diga o "Dia do fato" e escreva "O que aconteceu".',
          'Aperte "Gerar o documento", imprima e colha a assinatura da pessoa.',
        ],
        dica: 'O documento não fica guardado no sistema. Lance a suspensão também em "Ausências": os dias de trabalho dela se descontam, e contam no direito a férias.',
      },
    ],
    perguntas: [
      {
        pergunta: 'Quem pode ver o salário e os documentos?',
        resposta: 'O Admin, o RH e o Financeiro. A operação vê o nome, o cargo, o posto e a escala.',
      },
      {
        pergunta: 'A pessoa voltou para a empresa. Faço outra ficha?',
        resposta:
          'Não. Abra a ficha dela e, na parte "Saída", aperte "Readmitir". Se ela nunca saiu, e o desligamento foi engano, aperte "Reabrir a ficha".',
      },
      {
        pergunta: 'Uma pessoa ficou com duas fichas. O que faço?',
        resposta:
          'Na lista, aperte a lixeira da ficha que sobra, escolha "Juntar com outra ficha da mesma pessoa" e diga qual fica. O histórico passa todo para ela, e um dia trabalhado com as duas paga-se uma vez.',
      },
      {
        pergunta: 'Como paro um desconto que a pessoa tem todo mês?',
        resposta:
          'Se ele veio com a ficha, está na parte "Contrato", em "Descontos de todo mês": marque "Encerrado" e diga a partir de que mês. O que uma folha já fechada levou a mais aparece nela, em "Corrigir sem reabrir", para devolver. Se foi lançado na Pré-folha, encerre-o lá, em "Lançamentos".',
      },
      {
        pergunta: 'A pessoa passou para outra empresa do grupo. Mudo na ficha?',
        resposta:
          'Escolha a empresa nova na ficha e aperte "Mudou: transferir", também entre a matriz e uma filial. Assim, os meses trabalhados na outra continuam com ela.',
      },
    ],
    problemas: [
      {
        sintoma: 'O botão "Salvar" não age.',
        oQueFazer:
          'Falta um dado ou algum está pela metade. O primeiro campo a corrigir fica em vermelho, com o motivo embaixo.',
      },
      {
        sintoma: 'Não acho a pessoa na lista.',
        oQueFazer: 'Aperte "Limpar filtros". Se ela já saiu da empresa, um aviso diz isso: aperte "Mostrar também".',
      },
    ],
  },
  {
    id: 'rescisao',
    titulo: 'Rescisão: desligar uma pessoa',
    resumo:
      'O desligamento tem dois tempos: marcar o último dia, que põe a pessoa em aviso, e confirmar o acerto de contas, que lança o pagamento e avisa o eSocial.',
    palavras: ['demissão', 'desligamento', 'aviso prévio', 'acerto de contas', 'justa causa', 'sair da empresa'],
    telas: ['funcionarios'],
    tarefas: [
      {
        titulo: 'Desligar uma pessoa',
        passos: [
          'Abra a ficha da pessoa e escolha a parte "Saída".',
          'Preencha o "Último dia trabalhado" e aperte "Salvar". Até esse dia ela continua na escala.',
          'Aperte "Abrir o acerto de contas" e escolha o "Motivo da saída".',
          'Confira as verbas e o "Líquido a receber". O que faltar para a conta aparece no alto.',
          'Aperte "Confirmar o desligamento". A conta fica pendente no Contas a Pagar, com o prazo da lei.',
        ],
        fotos: [{ tela: 'geral:rescisao', passo: 1 }],
        dica: 'O pagamento vence 10 dias depois do último dia trabalhado. "Prazos do DP" lembra. De quem saiu no meio do aviso, marque "O aviso prévio foi trabalhado" e diga o dia em que se deu: o termo conta os que faltavam.',
      },
      {
        titulo: 'Imprimir o termo de rescisão',
        passos: [
          'Na parte "Saída" da ficha, aperte "Abrir o acerto de contas".',
          'Aperte "Imprimir o termo". Saem duas vias: a da empresa e a de quem recebe.',
        ],
      },
      {
        titulo: 'Desfazer um desligamento confirmado',
        passos: [
          'Na parte "Saída" da ficha, abra o acerto de contas e aperte "Desfazer a confirmação".',
          'Escreva o motivo e confirme. A conta a pagar é retirada e a pessoa volta à situação de antes.',
        ],
        dica: 'Depois que o dinheiro saiu, é preciso antes desfazer o pagamento no Contas a Pagar.',
      },
      {
        titulo: 'Readmitir quem já foi desligado',
        passos: [
          'Na parte "Saída" da ficha, aperte "Readmitir".',
          'Informe a "Nova admissão", de um mês depois do da saída, e a "Nova matrícula". Confira o "Cargo" e o "Salário", e confirme.',
          'Confira os benefícios da ficha, e ponha a pessoa num posto e no relógio. Os descontos do contrato antigo não voltam; noutro cargo, também não os adicionais de risco.',
        ],
        dica: 'O acerto do contrato que acabou continua na parte "Saída", em "Contratos anteriores". Se foi engano, use "Desfazer a readmissão".',
      },
    ],
    problemas: [
      {
        sintoma: 'O sistema diz que a pessoa tem o emprego garantido.',
        oQueFazer:
          'Há uma estabilidade da lei ou da convenção até o dia mostrado. Só um administrador libera o caso, e o motivo fica registrado.',
      },
      {
        sintoma: 'A pessoa já está desligada, e continua no posto e no relógio.',
        oQueFazer: 'Falta-lhe acabar o turno do último dia. Na manhã seguinte o sistema tira-a dos dois.',
      },
      {
        sintoma: 'A pessoa foi admitida e nunca apareceu.',
        oQueFazer:
          'Na parte "Saída" da ficha, preencha o "Último dia trabalhado" com a véspera da admissão: não há acerto a pagar. Se o governo já a tem como admitida, a Central do eSocial pede que se cancele a contratação.',
      },
      {
        sintoma: 'Quem não bate o almoço aparece com uma hora a mais todo dia.',
        oQueFazer: 'Na parte "Contrato" da ficha, marque "A pessoa não bate o almoço" e diga desde quando.',
      },
      {
        sintoma: 'O relógio recusa quem circula entre postos, por estar fora do local.',
        oQueFazer: 'Na parte "Contrato" da ficha, marque "Pode bater fora da cerca do posto".',
      },
    ],
  },
  {
    id: 'importar-colaboradores',
    titulo: 'Importar colaboradores: da planilha para o sistema',
    resumo: 'Traz muitas fichas de uma vez, de uma planilha, e depois ajuda a tirar do cadastro o que veio repetido.',
    palavras: ['planilha', 'excel', 'csv', 'muitas pessoas'],
    telas: ['importacao'],
    tarefas: [
      {
        titulo: 'Trazer as pessoas de uma planilha',
        passos: [
          'Aperte "Baixar modelo" se ainda não tem a planilha; se já tem uma, use a sua.',
          'Escolha a planilha e confira, em "Colunas da planilha", para onde vai cada coluna.',
          'Para mudar também quem já tem ficha, marque "Atualizar quem já está no cadastro". Com salários ou cargos diferentes, diga se é correção, ou de que dia valem.',
          'Importe. Das linhas "Com erro" e "A conferir", o resultado diz o que falta em cada uma.',
          'As fichas novas aparecem em "Ver colaboradores".',
        ],
        fotos: [{ tela: 'geral:importar-colaboradores', passo: 1 }],
        dica: 'Ninguém entra duas vezes: quem já tem ficha é reconhecido pelo CPF. Quem vem de outro sistema traz em "Férias em aberto desde" o começo do primeiro ano de trabalho com férias por tirar: sem isso, as antigas parecem todas devidas. Uma coluna "Vínculo" diz quem é aprendiz, estagiário ou está em experiência. Quem, pela planilha, já saiu da empresa fica de fora.',
      },
    ],
  },
  {
    id: 'prazos-do-dp',
    titulo: 'Prazos do DP: o que vence em cada pessoa',
    resumo:
      'Uma lista só com o que tem dia certo: férias, experiência, exames, afastamentos, 13º, eSocial e acertos de contas.',
    palavras: ['vencimento', 'contrato de experiência', 'exame', 'prazo'],
    telas: ['prazos-dp'],
    tarefas: [
      {
        titulo: 'Ver o que vence primeiro',
        passos: [
          'Abra "Prazos do DP". O que já passou vem no alto; depois, o que vence antes.',
          'Busque pelo nome para ver os prazos de uma pessoa só.',
          'Aperte o prazo: ele abre a ficha da pessoa, ou a tela, em que se resolve.',
        ],
      },
    ],
  },
  {
    id: 'regularidade-pf',
    titulo: 'Regularidade na Polícia Federal: vigilantes em dia',
    resumo: 'Mostra os vigilantes com curso, reciclagem ou registro vencidos ou por vencer.',
    palavras: ['reciclagem', 'CNV', 'curso de vigilante', 'polícia federal'],
    telas: ['regularidade-pf'],
    tarefas: [
      {
        titulo: 'Achar quem está irregular',
        passos: [
          'Abra "Regularidade na Polícia Federal". Quem está irregular vem primeiro, com o motivo.',
          'Aperte o nome para abrir os documentos da pessoa e anexar o que falta.',
        ],
      },
    ],
  },
  {
    id: 'clientes',
    titulo: 'Clientes: quem contrata a empresa',
    resumo: 'O cadastro de quem contrata, com os contatos de cada setor e para onde vão as faturas e os relatórios.',
    palavras: ['tomador', 'contratante', 'condomínio'],
    telas: ['clientes'],
    tarefas: [
      {
        titulo: 'Cadastrar um cliente',
        passos: [
          'Aperte "Novo cliente".',
          'Digite o CNPJ: o nome e o endereço vêm da Receita.',
          'Em "Quem recebe o quê", diga o e-mail de quem recebe as faturas e o de quem recebe os relatórios.',
          'Aperte "Cadastrar cliente". O passo seguinte é o contrato, na tela "Contratos".',
        ],
        fotos: [{ tela: 'geral:clientes', passo: 1 }],
      },
    ],
  },
  {
    id: 'empresas',
    titulo: 'Empresas do Grupo: os CNPJs que empregam e faturam',
    resumo: 'Cada CNPJ do grupo, com os dados que a folha, a nota fiscal e o eSocial usam.',
    palavras: ['CNPJ', 'filial', 'regime tributário', 'logo da empresa'],
    telas: ['empresas'],
    tarefas: [
      {
        titulo: 'Cadastrar uma empresa do grupo',
        passos: [
          'Aperte "Nova empresa" e digite o CNPJ: o endereço e a atividade vêm da Receita.',
          'Escolha o "Regime tributário" e aperte "Cadastrar empresa".',
          'Abra a empresa na lista: "Para que a empresa já serve" diz se já dá para pagar, faturar e mandar ao eSocial.',
        ],
        fotos: [{ tela: 'geral:empresas', passo: 1 }],
      },
    ],
  },
  {
    id: 'organizacao',
    titulo: 'Cargos, Setores & Grupos: a organização da empresa',
    resumo: 'Os cargos com o salário base, os setores, os grupos de acesso e o texto do convite.',
    palavras: ['função', 'salário base', 'CBO', 'departamento'],
    telas: ['organizacao'],
    tarefas: [
      {
        titulo: 'Criar um cargo com o salário dele',
        passos: [
          'Em "Cargos e salários", aperte "Novo cargo" e escreva o nome.',
          'Escolha a ocupação em "CBO" e digite o salário base.',
          'Aperte "Salvar cargos".',
        ],
        fotos: [{ tela: 'geral:organizacao', passo: 1 }],
        dica: 'Com "Puxar de uma convenção", os cargos e os pisos do sindicato vêm prontos.',
      },
      {
        titulo: 'Mudar o salário base ou a categoria de um cargo',
        passos: [
          'Escreva o valor novo na linha do cargo e aperte "Salvar cargos".',
          'Em "Desde quando?", diga o mês em que mudou, ou que sempre foi assim: os meses de antes seguem com o que valia.',
          'O salário de quem já trabalha não muda com o do cargo: suba-o na ficha, ou pela coluna Salário de uma planilha.',
        ],
      },
    ],
  },
]
