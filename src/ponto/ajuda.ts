/*
 * Holds the help articles for the time-clock screens as one constant array, with no logic of its
 * own. An article ties an id and a title to the screen it explains, gives other words for the same
 * subject, and breaks the work into tasks with ordered steps. Some also carry photos pinned to a
 * step, a closing tip, problems with their remedy, or questions with answers. The texts are in
 * Portuguese and speak directly to the person using the screen.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * A photo's passo counts from 1: the tasks in "batidas" and "auditoria-do-ponto" have two steps
 * and point at passo 2, the last one. Inserting or reordering steps therefore means adjusting that
 * number too. The photo's tela is "geral:" followed by the id of its own article, so the two
 * change together, while the entries in telas are separate names ("batidas" explains
 * "relogio-ponto"). Words in double quotes repeat labels seen on screen, such as "Salvar escada"
 * in AlertasBateriaPage; they are plain strings, so renaming a button there raises no type error
 * here.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'bater-ponto',
    titulo: 'Bater ponto: pelo seu celular',
    resumo: 'Registra a entrada, o intervalo e a saída com o rosto e o local, mesmo sem internet.',
    palavras: ['registrar ponto', 'entrada', 'saída', 'intervalo', 'almoço'],
    telas: ['ponto-celular'],
    tarefas: [
      {
        titulo: 'Bater o ponto',
        passos: [
          'Aperte "Bater ponto", olhe para a câmera e espere o seu nome aparecer.',
          'Toque na batida marcada como próxima: entrada, intervalo ou saída.',
          'Confira a hora em "Suas últimas batidas".',
        ],
        dica: 'Sem internet também vale: a batida fica no celular e sobe sozinha.',
      },
    ],
    problemas: [
      {
        sintoma: 'O celular não reconhece o rosto.',
        oQueFazer:
          'Procure um lugar claro e tire o boné e os óculos escuros. Se continuar, peça ao RH para refazer a foto do cadastro.',
      },
      {
        sintoma: 'Esqueci de bater a entrada.',
        oQueFazer:
          'Ao ir embora, bata a saída, que já vem marcada. Depois peça ao RH para digitar a hora em que você chegou.',
      },
    ],
  },
  {
    id: 'presenca-em-tempo-real',
    titulo: 'Presença em tempo real: quem já chegou',
    resumo: 'Mostra, agora, quem bateu o ponto, quem está atrasado e quem falta em cada posto.',
    palavras: ['quem chegou', 'atraso', 'quem está trabalhando'],
    telas: ['ponto-tempo-real'],
    tarefas: [
      {
        titulo: 'Achar quem ainda não chegou',
        passos: [
          'Aperte o número de quem está faltando ou atrasado: a lista mostra só essas pessoas.',
          'Escolha "Por cliente" para ver os postos, ou "Por pessoa" para ver os nomes.',
          'Em "por confirmar" está quem já devia ter chegado a um posto onde nada o diz: ligue para a pessoa, ou aperte "Mandar cobertura".',
          'De noite, aperte "no posto": são os que entraram e ainda não saíram, também os que chegaram ontem.',
          'Um lugar que não é de ninguém aparece no cliente, como "vaga aberta".',
        ],
        fotos: [{ tela: 'geral:presenca-em-tempo-real', passo: 2 }],
        dica: 'Para pôr alguém no lugar de quem faltou, aperte "Mandar cobertura" na linha dele.',
      },
    ],
  },
  {
    id: 'espelho-de-ponto',
    titulo: 'Espelho de ponto: o mês de cada pessoa',
    resumo: 'As horas trabalhadas, as faltas e o saldo do mês, para conferir, imprimir, publicar e assinar.',
    palavras: ['folha de ponto', 'banco de horas', 'assinar espelho', 'saldo de horas'],
    telas: ['espelho-ponto'],
    tarefas: [
      {
        titulo: 'Mandar o espelho do mês para assinatura',
        passos: [
          'Escolha o mês e confira as pessoas.',
          'Aperte "Enviar para assinatura" e siga os passos.',
          'Veja quem está em "Sem como receber": falta o e-mail ou o celular na ficha.',
          'Em "Acompanhar assinaturas" se vê quem já respondeu.',
        ],
        fotos: [{ tela: 'geral:espelho-de-ponto', passo: 2 }],
      },
      {
        titulo: 'Corrigir as batidas que faltam',
        passos: [
          'Aperte "Com batida faltando": a lista mostra só essas pessoas.',
          'Aperte o nome da pessoa e, no mês dela, o dia marcado.',
          'Escreva a hora que falta e aperte "Salvar horários".',
        ],
        dica: 'A batida original não se apaga.',
      },
      {
        titulo: 'Publicar o espelho no portal',
        passos: [
          'Aperte "Publicar no portal" e confirme em "Publicar".',
          'Cada pessoa lê o seu no portal e diz se concorda.',
        ],
      },
      {
        titulo: 'Imprimir o espelho de uma pessoa',
        passos: ['Aperte o nome da pessoa para abrir o mês dela.', 'Aperte "Imprimir espelho".'],
      },
    ],
    perguntas: [
      {
        pergunta: 'O ponto mudou depois de a pessoa assinar. E agora?',
        resposta:
          'Na coluna "Assinatura" lê-se "o ponto mudou depois". Abra o aviso em cima da lista e aperte "Enviar de novo": a pessoa assina o espelho novo, e o antigo fica guardado. Se respondeu pelo portal, abra "No Portal do Colaborador" e aperte "Publicar de novo". O espelho a que respondeu imprime-se no mês dela, em "Respondido no portal".',
      },
      {
        pergunta: 'Onde corrijo uma batida errada?',
        resposta:
          'Aqui mesmo: aperte o nome da pessoa e depois o dia. Ou na ficha dela, na parte "Frequência". A que sobra se tira em "Desconsiderar"; a original não se apaga.',
      },
    ],
  },
  {
    id: 'auditoria-do-ponto',
    titulo: 'Auditoria do ponto: cada marcação, e de onde veio',
    resumo: 'As marcações como o relógio as recebeu, com o local e o comprovante, e os arquivos para a fiscalização.',
    palavras: ['AFD', 'fiscalização', 'comprovante', 'fora do local', 'NSR'],
    telas: ['ponto-auditoria'],
    tarefas: [
      {
        titulo: 'Baixar as marcações de um período',
        passos: [
          'Escolha o período, o posto ou a pessoa.',
          'Aperte "Baixar AFD" para o arquivo dos relógios, ou "Marcações (CSV)" para uma planilha.',
        ],
        fotos: [{ tela: 'geral:auditoria-do-ponto', passo: 2 }],
      },
      {
        titulo: 'Conferir batidas fora do local',
        passos: ['Veja o número "Fora do local".', 'Na lista, aperte a marcação para abrir o comprovante dela.'],
      },
    ],
  },
  {
    id: 'batidas',
    titulo: 'Batidas: o que os relógios registraram no dia',
    resumo: 'Todas as batidas de um dia, na ordem em que chegaram, e em que horas mais se bate o ponto.',
    palavras: ['marcações de hoje', 'registro de ponto'],
    telas: ['relogio-ponto'],
    tarefas: [
      {
        titulo: 'Ver as batidas de um dia',
        passos: [
          'Escolha o dia.',
          'Busque pela pessoa ou pelo posto, e escolha "Entradas", "Intervalos" ou "Saídas" para ver só essas.',
        ],
        fotos: [{ tela: 'geral:batidas', passo: 2 }],
      },
    ],
  },
  {
    id: 'presenca-em-lote',
    titulo: 'Presença em lote: para quem bate o ponto noutro sistema',
    resumo: 'Dá a presença de muitas pessoas de uma vez, ou traz as batidas de um arquivo de outro relógio.',
    palavras: ['importar ponto', 'AFD', 'relógio antigo', 'presença manual'],
    telas: ['presenca-em-lote'],
    tarefas: [
      {
        titulo: 'Dar presença a um grupo',
        passos: [
          'Em "Dar presença", escolha as datas e o grupo.',
          'Marque as pessoas. Nelas, todo dia de trabalho sem batida passa a contar como trabalhado.',
          'Marque os dias em que alguém faltou.',
          'Escreva o motivo e aperte "Gravar presença".',
        ],
        fotos: [{ tela: 'geral:presenca-em-lote', passo: 1 }],
      },
      {
        titulo: 'Importar batidas de um arquivo',
        passos: [
          'Em "Importar", escolha o arquivo do relógio ou a planilha.',
          'Confira as linhas que não entram e por quê.',
          'Aperte "Importar batidas". O que já estava no sistema não entra duas vezes.',
        ],
        dica: 'Um lote se desfaz em "Lotes", enquanto a folha do mês não fechou.',
      },
    ],
    problemas: [
      {
        sintoma: 'O lote parou de se desfazer no meio.',
        oQueFazer: 'Em "Lotes", ele diz quantas pessoas faltam. Aperte "Desfazer" outra vez: segue de onde parou.',
      },
      {
        sintoma: 'Lancei faltas em lote, e depois chegaram os atestados.',
        oQueFazer:
          'Registre ou aceite o atestado de cada pessoa: a falta daquele dia sai com ele. Para abonar o dia a muita gente, use "Zerar a escala…", em Escalas.',
      },
    ],
  },
  {
    id: 'dispositivos-de-ponto',
    titulo: 'Dispositivos de Ponto: os tablets dos postos',
    resumo: 'Cria os relógios, diz em que postos valem e mostra os que pararam.',
    palavras: ['tablet', 'relógio', 'parear', 'quiosque'],
    telas: ['dispositivos'],
    tarefas: [
      {
        titulo: 'Pôr um relógio num posto',
        passos: [
          'Aperte "Novo relógio", dê um nome e escolha o "Cliente" e o "Posto principal".',
          'Aperte "Criar relógio". O cartão dele mostra um ID e um código.',
          'No tablet do posto, abra o endereço que está no cartão e digite os dois.',
        ],
        fotos: [{ tela: 'geral:dispositivos-de-ponto', passo: 1 }],
        dica: 'Parear outro tablet desconecta o anterior: ligue-o antes à rede, para ele entregar o que bateu.',
      },
      {
        titulo: 'Ver se algum relógio parou',
        passos: [
          'Escolha "Situação": ela compara as batidas de hoje com as das últimas semanas.',
          'Se um parou, ligue para o posto: quase sempre é a tomada ou a internet.',
        ],
      },
    ],
  },
  {
    id: 'central-de-aparelhos',
    titulo: 'Central de Aparelhos: onde a equipe entrou',
    resumo: 'Cada celular, tablet e navegador em que alguém entrou no sistema.',
    palavras: ['celular perdido', 'bloquear celular', 'roubo'],
    telas: ['aparelhos'],
    tarefas: [
      {
        titulo: 'Bloquear um celular perdido',
        passos: [
          'Busque pela pessoa e abra o aparelho.',
          'Aperte "Bloquear": a tela dele fica coberta na hora em que tiver internet.',
        ],
        dica: '"Remover da lista" não impede ninguém de entrar: para isso, bloqueie.',
      },
    ],
  },
  {
    id: 'central-de-downloads',
    titulo: 'Central de Downloads: os aplicativos da empresa',
    resumo: 'Os programas para o tablet do posto e para o celular de quem trabalha na rua.',
    palavras: ['instalar aplicativo', 'baixar app', 'apk'],
    telas: ['downloads'],
    tarefas: [
      {
        titulo: 'Instalar um aplicativo num celular',
        passos: ['Ache o cartão do aplicativo.', 'Abra o código QR dele e aponte a câmera do celular.'],
      },
    ],
  },
  {
    id: 'laboratorio-do-rosto',
    titulo: 'Laboratório do rosto: medir o reconhecimento',
    resumo: 'Mede quanto o reconhecimento acerta nos rostos desta empresa. Nada aqui muda o ponto de ninguém.',
    palavras: ['biometria facial', 'reconhecimento facial'],
    telas: ['lab-face'],
    tarefas: [
      {
        titulo: 'Comparar duas leituras de um rosto',
        passos: [
          'Diga de quem é a amostra e olhe para a câmera.',
          'Capture duas ou mais: a tela mostra a distância entre elas.',
        ],
      },
    ],
  },
  {
    id: 'alertas-de-bateria',
    titulo: 'Alertas de Bateria: antes que o relógio apague',
    resumo: 'Com quanta carga os relógios e os celulares de campo pedem a tomada, e com que insistência.',
    palavras: ['bateria fraca', 'carregar o tablet'],
    telas: ['alertas-bateria'],
    tarefas: [
      {
        titulo: 'Mudar quando o alerta aparece',
        passos: [
          'Em cada degrau, diga a "Bateria (%)", de quanto em quanto tempo repete e a "Intensidade".',
          'Marque "Avisar também a central, por e-mail", se quiser.',
          'Aperte "Salvar escada".',
        ],
        fotos: [{ tela: 'geral:alertas-de-bateria', passo: 1 }],
      },
    ],
  },
]
