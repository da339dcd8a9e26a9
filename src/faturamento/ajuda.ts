/*
 * Holds the help articles for the billing screens as plain data, with no logic of its own. Each
 * article names the screens it belongs to and the words it can be found by, then gives tasks as
 * ordered steps, with tips, photos and known problems where there are some. The steps describe
 * behaviour that is enforced elsewhere, partly by this area's access rules, so a change in those
 * rules or in a button's label has to be carried into these texts by hand.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * The order of passos matters to fotos, whose passo counts from 1: 'creditos-de-retencao' points
 * to passo 2 of a list of two. Put a step before it and the number has to move. Each photo's tela
 * is 'geral:' followed by the article's id, while telas uses the screens' own names, which often
 * differ: 'contas-a-receber' belongs to 'faturas', and 'faturas-emitidas' to
 * 'faturamento-faturas'. The steps for correcting a closed measurement, cancelling the invoice
 * before reopening, follow the order that reabreAMedicao demands.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'contratos',
    titulo: 'Contratos: o combinado com cada cliente',
    resumo: 'Do contrato saem a fatura de cada mês, as retenções e quantas pessoas cada posto pede.',
    palavras: ['reajuste de contrato', 'vigência', 'aditivo', 'renovação', 'valor mensal'],
    telas: ['contratos'],
    tarefas: [
      {
        titulo: 'Cadastrar um contrato',
        passos: [
          'Aperte "Novo contrato" e escolha o cliente.',
          'Diga a vigência, os locais do serviço e as funções contratadas.',
          'Em "Faturamento", diga o valor e o vencimento; em "Retenções", o que o cliente retém.',
          'Salve. O contrato passa a aparecer em "A faturar" todo mês.',
        ],
        fotos: [{ tela: 'geral:contratos', passo: 1 }],
      },
      {
        titulo: 'Acertar o valor que muda com o ano',
        passos: [
          'Se a proposta aceita dava outro valor ao ano, o aviso em "A faturar" diz os dois.',
          'Edite o contrato, mude o "Valor mensal" e diga desde que mês: os de antes, mesmo por faturar, ficam com o valor deles.',
        ],
        dica: 'Se combinou outro valor com o cliente, aperte "Registrar aditivo" e escolha "Valor": o aviso para.',
      },
      {
        titulo: 'Passar o contrato a outro cliente ou empresa',
        passos: [
          'Edite o contrato e troque o "Cliente" ou a "Empresa que executa".',
          'Diga desde que mês mudou: o serviço de antes continua sendo cobrado de quem o teve. Os postos abertos vão com o contrato, quando o mês chega, e o que se cobra a mais por eles também.',
          'Em "Faturamento", escreva o e-mail da fatura do cliente novo: o do anterior sai ao salvar.',
        ],
        dica: 'Se algum desses meses já saiu em nome do anterior, a tela diz qual antes de salvar: cancele a fatura e emita-a de novo.',
      },
      {
        titulo: 'Renovar com um contrato novo',
        passos: [
          'Aperte "Novo contrato", escolha o mesmo cliente e diga o "Início da vigência".',
          'Em "Locais do serviço", escolha o posto em "Trazer um posto". Ele passa ao contrato novo quando o de antes acaba; os meses de antes ficam no outro.',
        ],
      },
      {
        titulo: 'Encerrar um contrato',
        passos: [
          'Abra o contrato, e nele "Vigência e documentos". Aperte "Notificar encerramento" e diga o último dia de serviço.',
          'Quando for certo, aperte "Confirmar encerramento" e deixe marcados os postos que fecham com ele: no dia seguinte ao último de serviço, já ninguém é esperado neles.',
        ],
        dica: 'Também se encerra ao editar: com a "Situação" em "Encerrado", "Salvar" pergunta pelos mesmos postos. Se o cliente ficou, aperte "Voltar atrás": os postos ficam como se nunca tivessem fechado.',
      },
      {
        titulo: 'Ver o que pede atenção',
        passos: ['Aperte o número "Exigem ação".', 'Abra o contrato: a ficha diz o que falta e leva aonde se resolve.'],
      },
    ],
  },
  {
    id: 'painel-do-faturamento',
    titulo: 'Painel do Faturamento: o mês em números',
    resumo: 'Quanto se esperava faturar, quanto saiu, quanto entrou e quem deve.',
    palavras: ['previsto', 'inadimplência', 'maiores clientes'],
    telas: ['faturamento-painel'],
    tarefas: [
      {
        titulo: 'Entender o mês',
        passos: [
          'Escolha o mês e leia os números do alto. "Como cada número é calculado" explica cada um.',
          'Em "A receber, por idade", veja há quanto tempo devem.',
        ],
        fotos: [{ tela: 'geral:painel-do-faturamento', passo: 1 }],
      },
    ],
  },
  {
    id: 'a-faturar',
    titulo: 'A faturar: o que falta cobrar',
    resumo: 'Uma linha para cada contrato com mês por cobrar. Daqui saem as faturas.',
    palavras: ['emitir fatura', 'cobrar o mês', 'lote de faturas'],
    telas: ['faturamento-a-faturar'],
    tarefas: [
      {
        titulo: 'Emitir as faturas do mês',
        passos: [
          'Aperte "Emitir o mês" e escolha a competência.',
          'Confira a lista. A fatura muito diferente da anterior para em triagem: confira e libere, com o motivo.',
          'Se um mês antigo já nasce vencido, marque "Dar outro vencimento".',
          'Marque "Emitir também as notas fiscais" e "Enviar as faturas aos clientes", se for o caso, e aperte o botão de emitir.',
        ],
        fotos: [{ tela: 'geral:a-faturar', passo: 1 }],
      },
    ],
  },
  {
    id: 'faturas-emitidas',
    titulo: 'Faturas emitidas: todas as faturas, de todos os meses',
    resumo: 'Acha qualquer fatura, mostra o que foi recebido e o que foi cancelado ou abatido.',
    palavras: ['nota de crédito', 'segunda via', 'cancelar fatura', 'fatura avulsa'],
    telas: ['faturamento-faturas'],
    tarefas: [
      {
        titulo: 'Fazer uma fatura avulsa',
        passos: [
          'Aperte "Nova fatura".',
          'Escolha o cliente e a empresa que emite, e preencha a descrição, o valor e o vencimento.',
          'Aperte "Emitir", ou "Guardar como prevista" para emitir depois.',
        ],
        fotos: [{ tela: 'geral:faturas-emitidas', passo: 1 }],
      },
      {
        titulo: 'Achar uma fatura',
        passos: [
          'Busque pelo número, pelo cliente ou pelo CNPJ.',
          'Se é antiga, aperte "Carregar o histórico inteiro".',
        ],
        dica: 'Os filtros que você mais usa se guardam em "Minhas visões".',
      },
    ],
  },
  {
    id: 'contas-a-receber',
    titulo: 'Contas a Receber: baixar o que entrou e cobrar quem atrasou',
    resumo: 'O que os clientes devem, o que pagaram e quem está sendo cobrado.',
    palavras: ['cobrança', 'inadimplente', 'boleto', 'pix', 'régua de cobrança', 'baixa'],
    telas: ['faturas'],
    tarefas: [
      {
        titulo: 'Dar baixa numa fatura paga',
        passos: [
          'Ache a fatura e aperte "Receber".',
          'Diga o dia, o valor que entrou e a conta.',
          'Aperte "Dar baixa". Se o cliente pagou menos, o resto continua em aberto.',
        ],
        fotos: [{ tela: 'geral:contas-a-receber', passo: 1 }],
        dica: 'Quem importa o extrato em "Conciliação bancária" aceita as sugestões de lá, sem dar baixa à mão.',
      },
      {
        titulo: 'Mudar os lembretes automáticos',
        passos: [
          'Abra a "Régua de cobrança".',
          'Diga quantos dias antes ou depois do vencimento sai cada lembrete, e por onde.',
          'Veja "O que sai na próxima rodada" e salve.',
        ],
        dica: 'Com outro vencimento, ou passado o dia que o cliente prometeu, os lembretes recomeçam.',
      },
    ],
  },
  {
    id: 'cobrancas-agrupadas',
    titulo: 'Cobranças agrupadas: várias faturas num pagamento',
    resumo: 'Junta várias faturas do mesmo pagador, com um vencimento e um Pix.',
    palavras: ['juntar faturas', 'pagamento único'],
    telas: ['cobrancas-agrupadas'],
    tarefas: [
      {
        titulo: 'Juntar faturas numa cobrança',
        passos: [
          'Aperte "Juntar faturas" e escolha "Quem paga".',
          'Marque as faturas e diga o "Vencimento da cobrança".',
          'Aperte "Juntar".',
        ],
        fotos: [{ tela: 'geral:cobrancas-agrupadas', passo: 1 }],
        dica: 'Quando o dinheiro entra, a baixa da cobrança quita as faturas dela.',
      },
    ],
  },
  {
    id: 'medicoes',
    titulo: 'Medições: cobrar pelo que foi entregue',
    resumo: 'Para o contrato que se fatura pelos turnos cobertos, pelos indicadores e pelo atesto do cliente.',
    palavras: ['glosa', 'IMR', 'atesto', 'licitação', 'órgão público'],
    telas: ['medicoes'],
    tarefas: [
      {
        titulo: 'Medir o mês de um contrato',
        passos: [
          'Aperte "Nova medição" e escolha o contrato e a competência.',
          'Confira os turnos previstos e cobertos de cada posto, e os "Indicadores (IMR)".',
          'Feche a medição e aperte "Enviar para atesto": o cliente confere por um link.',
        ],
        fotos: [{ tela: 'geral:medicoes', passo: 1 }],
      },
      {
        titulo: 'Corrigir uma medição já fechada',
        passos: [
          'Se ela já tem fatura, cancele-a.',
          'Abra a medição e aperte "Reabrir".',
          'Corrija os turnos de cada posto, feche de novo e gere a fatura.',
        ],
        dica: 'A que o cliente já atestou não se reabre.',
      },
      {
        titulo: 'Corrigir a fatura de uma medição',
        passos: [
          'Se ela reteve ou venceu errado, corrija o contrato.',
          'Cancele a fatura: a medição volta a esperar por outra.',
          'Abra a medição e aperte "Gerar a fatura": o valor medido fica, e o resto sai como o contrato está agora.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'O contrato mudou depois de eu montar a medição.',
        oQueFazer:
          'Abra a medição e aperte "Usar o valor do contrato" ou, se ele começou ou acabou noutro dia do mês, "Apurar de novo": sem isso, ela não se fecha.',
      },
      {
        sintoma: 'A medição desconta turnos que foram feitos.',
        oQueFazer:
          'Só a batida cobre um turno. Ao apurar, a medição diz quantos dos descontados podem ter sido feitos: os de antes de o ponto começar, os de quem se marcou como presente, começou uma ronda ou só esqueceu a entrada, os batidos fora da hora, os de quem ainda constava noutro posto e os que têm uma diária a pagar. Conte-os em "Turnos cobertos" antes de fechar.',
      },
      {
        sintoma: 'A medição diz que faltou gente na escala.',
        oQueFazer:
          'Os turnos previstos contam quem está lotado no posto: o lugar por preencher não entra. Se o contrato o desconta, escreva em "Turnos previstos" os que o posto pede, e some a "Turnos cobertos" os de quem cobriu a vaga: a medição diz quantos são.',
      },
      {
        sintoma: 'Alguém está de licença ou de férias, e o cliente ia pagar menos.',
        oQueFazer:
          'Enquanto ninguém fica no lugar, os turnos dessa pessoa contam como descobertos. Lote no posto quem a substitui e aperte "Apurar da escala e do ponto": passam a ser só os de quem lá está. Com a folga dada na agenda é igual: só se desconta se o posto ficou com menos gente do que pede.',
      },
    ],
  },
  {
    id: 'notas-fiscais',
    titulo: 'Notas fiscais: a NFS-e de cada fatura',
    resumo: 'As notas autorizadas, em andamento e rejeitadas, e as faturas que ainda não têm nota.',
    palavras: ['NFS-e', 'nota rejeitada', 'prefeitura', 'cancelar nota'],
    telas: ['notas-fiscais'],
    tarefas: [
      {
        titulo: 'Emitir as notas que faltam',
        passos: [
          'Abra "Faturas sem nota" e veja o que falta em cada uma.',
          'Abra a "Prévia" de uma para conferir.',
          'Marque as prontas e emita. A nota autorizada aparece na lista em instantes.',
        ],
      },
      {
        titulo: 'Resolver uma nota rejeitada',
        passos: [
          'Em "Rejeitadas", abra a nota e leia o motivo.',
          'Corrija o cadastro do cliente ou a configuração fiscal e emita de novo.',
        ],
        fotos: [{ tela: 'geral:notas-fiscais', passo: 1 }],
      },
    ],
  },
  {
    id: 'creditos-de-retencao',
    titulo: 'Créditos de retenção: o que os clientes retiveram',
    resumo: 'Os tributos retidos nas faturas, que a empresa pode descontar do que paga.',
    palavras: ['INSS retido', 'compensação', 'IRRF', 'PIS', 'COFINS'],
    telas: ['creditos-retencao'],
    tarefas: [
      {
        titulo: 'Marcar um crédito como usado',
        passos: ['Ache o crédito; os que estão perto de prescrever vêm avisados.', 'Aperte "Compensei" ao lado dele.'],
        fotos: [{ tela: 'geral:creditos-de-retencao', passo: 2 }],
      },
    ],
  },
  {
    id: 'fechamento-do-faturamento',
    titulo: 'Fechamento do mês: travar as faturas',
    resumo: 'Num mês fechado as faturas não mudam mais. O que estiver errado vira nota de crédito num mês aberto.',
    palavras: ['travar o mês', 'alçada do faturamento', 'reabrir'],
    telas: ['fechamento-faturamento'],
    tarefas: [
      {
        titulo: 'Fechar um mês',
        passos: [
          'Em "Conferir e fechar", veja o que está pendente.',
          'Resolva, ou escreva "Por que fechar com pendências".',
          'Confirme em "Fechar o mês".',
        ],
        fotos: [{ tela: 'geral:fechamento-do-faturamento', passo: 1 }],
        dica: 'Fechar um mês fecha também os anteriores que estiverem abertos.',
      },
    ],
  },
  {
    id: 'configuracao-fiscal',
    titulo: 'Configuração fiscal: o que a nota precisa',
    resumo: 'Os dados fiscais de cada empresa, o certificado digital, os serviços e as alíquotas.',
    palavras: ['certificado A1', 'alíquota', 'ISS', 'código do serviço', 'homologação'],
    telas: ['configuracao-fiscal'],
    tarefas: [
      {
        titulo: 'Preparar uma empresa para emitir nota',
        passos: [
          'Na empresa, escolha o "Caminho da emissão" e o "Ambiente".',
          'Preencha a "Inscrição municipal" e a "Série da DPS".',
          'Em "Certificado digital", escolha o arquivo e digite a senha.',
          'Aperte "Salvar dados fiscais".',
        ],
        fotos: [{ tela: 'geral:configuracao-fiscal', passo: 1 }],
        dica: 'Só um Admin muda estes dados. Comece em Homologação: as notas de lá não valem como documento.',
      },
    ],
    problemas: [
      {
        sintoma: 'A fatura de um contrato em duas cidades não sai: falta a alíquota do ISS de uma delas.',
        oQueFazer: 'Ponha a cidade, com a alíquota dela, em "Municípios". Quem é do Simples não precisa.',
      },
      {
        sintoma: 'A nota vai sem o endereço do cliente, embora ele esteja completo.',
        oQueFazer: 'Falta a cidade dele em "Municípios": acrescente-a e salve.',
      },
    ],
  },
  {
    id: 'minhas-faturas',
    titulo: 'Minhas faturas: o que pagar e a 2ª via',
    resumo: 'As faturas da sua empresa, com o vencimento e o boleto.',
    palavras: ['segunda via', 'boleto', 'pagar fatura'],
    telas: ['portal-financeiro'],
    tarefas: [
      {
        titulo: 'Tirar a 2ª via de uma fatura',
        passos: ['Ache a fatura na lista.', 'Aperte o botão na coluna "2ª via".'],
      },
    ],
  },
]
