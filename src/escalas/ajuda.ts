/*
 * Holds the help articles for the scheduling screens as plain data, with no logic of its own. Each
 * article names the screens it belongs to in `telas`, gives search words, and breaks the work into
 * tasks with ordered steps, while `problemas` pairs what the user sees with what to do about it.
 * Tips, photos and problems are optional: an article or task without them simply leaves the field
 * out. The texts describe how the agenda, the postos and the extras behave, so a change of
 * behaviour there has to be carried into the sentences here.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Button and field names are quoted inside the sentences as ordinary text, so renaming one on a
 * screen changes nothing here and no type check notices. `id` and `telas` are different keys and
 * may differ: the article 'agenda-da-escala' belongs to the screen 'agenda-escala'. A photo's
 * `tela` is 'geral:' followed by the article's `id`, so the two change together. Its `passo`
 * counts from 1: "Publicar a escala para a equipe" has two steps and its photo points at 2.
 * Inserting or removing a step before the one illustrated means adjusting that number.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'escalas',
    titulo: 'Escalas: em que posto e em que dias cada um trabalha',
    resumo:
      'A lotação diz o posto, o horário e os dias de cada pessoa. A agenda, o ponto, a folha e os benefícios leem daqui.',
    palavras: ['lotação', 'jornada', '12x36', '5x2', 'plantão', 'turno', 'folga'],
    telas: ['escalas'],
    tarefas: [
      {
        titulo: 'Montar a equipe de um posto',
        passos: [
          'Aperte "Montar equipe" e escolha o posto.',
          'Escolha a jornada e acrescente as pessoas. As folgas e os plantões se repartem sozinhos entre elas.',
          'Toque num dia para mudar os de uma pessoa.',
          'Se alguém já tinha outra escala, diga em "Quem já tinha escala entra no posto em" o dia em que entrou.',
          'Aperte "Criar as escalas". O resultado diz o que falta na ficha de quem entrou.',
        ],
        fotos: [{ tela: 'geral:escalas', passo: 1 }],
      },
      {
        titulo: 'Pôr uma pessoa num posto',
        passos: [
          'Aperte "Nova escala" e escolha a pessoa e o posto.',
          'Se ela já trabalha noutro posto, diga em "Também trabalha neste posto desde" o dia em que começou; se vem da reserva técnica, o dia em que a deixa; se deixou outro posto há pouco, o dia em que começou neste.',
          'Escolha a "Jornada", a entrada e a saída.',
          'Aperte "Criar a escala".',
        ],
        dica: 'Num posto do dia inteiro em 12x36, cada pessoa faz um dos dois turnos de 12 horas: escolha qual.',
      },
      {
        titulo: 'Mudar o horário ou o posto de várias pessoas',
        passos: [
          'Marque as pessoas na lista e aperte "Alterar em lote".',
          'Escolha o que muda: a jornada, o horário, as folgas ou o posto.',
          'Diga a partir de que dia vale. Os dias de antes continuam no posto e na jornada que tinham.',
          'Confira "O que muda" e quem fica de fora, e confirme.',
        ],
        dica: 'Um lote errado se desfaz em "Lotes".',
      },
      {
        titulo: 'Tirar alguém da escala por um tempo',
        passos: [
          'Marque a pessoa na lista e aperte "Zerar a escala…".',
          'Diga o "Primeiro dia sem escala" e, se já se sabe, quando a pessoa volta.',
          'Aperte "Zerar a escala". A jornada fica guardada para a volta.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'O sistema não deixa salvar a escala.',
        oQueFazer:
          'Ela passa de um limite da lei, e o aviso diz qual: horas da semana, dois postos no mesmo horário, férias ou documento vencido. Mude os dias ou o horário. Quem tem a permissão pode liberar a trava numa emergência, com o motivo.',
      },
    ],
  },
  {
    id: 'agenda-da-escala',
    titulo: 'Agenda da Escala: o dia a dia dos postos',
    resumo: 'Mostra cada posto em cada dia, e quantas vagas falta cobrir. É aqui que se resolve a falta de hoje.',
    palavras: ['cobertura', 'cobrir', 'vaga', 'falta', 'substituto', 'remanejar', 'trocar folga'],
    telas: ['agenda-escala'],
    tarefas: [
      {
        titulo: 'Cobrir uma falta',
        passos: [
          'Aperte o dia do posto em que alguém faltou.',
          'Ao lado da pessoa, aperte "Lançar falta", escolha o motivo e confirme.',
          'Aperte "Cobrir". Em "Sugeridos" vem primeiro quem está livre e não passa do limite de horas.',
          'Escolha a pessoa, confira o horário e confirme.',
        ],
        dica: 'O dia lançado em Ausências ou na Frequência da pessoa abre a mesma vaga. Se ninguém serve, "Escolher entre toda a equipe" mostra todos. Se entretanto outra pessoa preencheu o lugar, a tela pergunta se quer os dois.',
      },
      {
        titulo: 'Pôr gente a mais num posto',
        passos: [
          'Abra o dia do posto e aperte "Escalar só neste dia".',
          'Em "Cobrindo", deixe "Vaga em aberto / reforço" e, em "Repetir até", diga o último dia. Os dias em que o posto não pede ninguém ficam de fora.',
          'Escolha quem vai. Quem não couber nas vagas do primeiro dia vai de reforço, e a tela diz quantos são.',
        ],
        dica: 'Enquanto o reforço dura, o posto pede também essa gente: se alguém faltar, da equipe ou do reforço, a vaga aparece. Na medição do cliente, o reforço não conta: cobre-se à parte.',
      },
      {
        titulo: 'Trocar o dia de folga de duas pessoas',
        passos: [
          'Abra o dia e, nas ações da pessoa, escolha "Trocar com colega".',
          'Escolha o "Colega", os dias que se trocam e o motivo.',
          'Aperte "Lançar a troca". Se os dias já estavam publicados, aperte "Publicar": até lá, nenhum dos dois vê a troca no aplicativo.',
        ],
      },
      {
        titulo: 'Tirar alguém de um posto',
        passos: [
          'Abra o dia e, nas ações da pessoa, escolha "Tirar do posto".',
          'Em "Último dia no posto", diga o último dia em que ela lá trabalhou, ainda que já tenha passado.',
          'Aperte "Tirar do posto". Os dias de depois deixam de contar como faltas dela.',
        ],
        dica: 'Se o último dia é hoje, ela ainda bate o ponto nesse posto; no novo, conta a partir de amanhã.',
      },
      {
        titulo: 'Mandar alguém para outro posto por uns dias',
        passos: [
          'Abra o dia e, nas ações da pessoa, escolha "Remanejar para outro posto".',
          'Diga o posto de destino, o primeiro e o último dia e o motivo.',
          'Aperte "Lançar o remanejo". No fim, a pessoa volta sozinha ao posto dela.',
        ],
      },
      {
        titulo: 'Publicar a escala para a equipe',
        passos: [
          'Escolha o período e confira se há vagas a cobrir.',
          'Aperte "Publicar o período" e confirme em "Publicar".',
        ],
        fotos: [{ tela: 'geral:agenda-da-escala', passo: 2 }],
        dica: 'Mudou depois? Publique de novo: só entra o que ainda não foi publicado.',
      },
    ],
    problemas: [
      {
        sintoma: 'O dia diz "Falta a batida da entrada".',
        oQueFazer:
          'A pessoa só bateu o almoço ou a saída. Digite a entrada na Frequência dela: sem ela, o turno desconta-se ao cliente.',
      },
      {
        sintoma: 'O dia diz que a pessoa começou uma ronda, e ela não bateu o ponto.',
        oQueFazer: 'Ela esteve no posto, mas a folha desconta o dia. Digite as batidas na Frequência dela.',
      },
    ],
  },
  {
    id: 'relatorios-da-escala',
    titulo: 'Relatórios da escala: coberturas, trocas e liberações',
    resumo: 'Onde foi preciso cobrir, quem cobriu, o que se trocou e que travas foram liberadas.',
    palavras: ['dobra', 'quadro do posto', 'imprimir escala'],
    telas: ['relatorios-escala'],
    tarefas: [
      {
        titulo: 'Ver onde mais se precisou cobrir',
        passos: [
          'Escolha o período e o relatório "Cobertura por posto".',
          'Para ver as pessoas, escolha "Quem mais cobre": um alerta marca quem dobra demais.',
          'Aperte "Imprimir" para levar ao papel.',
        ],
        fotos: [{ tela: 'geral:relatorios-da-escala', passo: 1 }],
      },
      {
        titulo: 'Imprimir a escala de um posto',
        passos: [
          'Escolha "Papéis da escala" e, nos filtros, o posto.',
          'Aperte "Quadro do posto". Para mandar ao cliente, "Escala do cliente".',
        ],
      },
    ],
  },
  {
    id: 'postos',
    titulo: 'Postos de Serviço: os lugares onde se trabalha',
    resumo:
      'Cada lugar do cliente com gente sua: o endereço, a cerca do ponto, os feriados, os benefícios e quantas pessoas o contrato pede.',
    palavras: ['portaria', 'local', 'cerca', 'geolocalização', 'feriado municipal', 'insalubridade', 'periculosidade'],
    telas: ['postos'],
    tarefas: [
      {
        titulo: 'Cadastrar um posto',
        passos: [
          'Aperte "Novo posto".',
          'Preencha o "Nome do posto" e escolha o "Cliente" e o "Contrato".',
          'Em "Endereço do posto", confira o lugar que o mapa achou. O município decide os feriados.',
          'Em "Cerca", marque o lugar no mapa e o "Raio da cerca (metros)": é onde o ponto vale.',
          'Salve. O único posto de um contrato já espera a gente que ele pede; se há outros, a tela pergunta quem fica neste.',
          'A equipe do posto se abre: "Lotar a equipe" leva ao dia em que se põe gente.',
        ],
        dica: 'Se o contrato tem vários postos, "Puxar do contrato" pergunta quantas pessoas dele ficam neste, e tira as que são demais dos outros. Quando o contrato passa a pedir mais ou menos gente, aperte-o de novo e diga desde quando.',
        fotos: [{ tela: 'geral:postos', passo: 1 }],
      },
      {
        titulo: 'Dar insalubridade ou periculosidade a um posto',
        passos: [
          'Abra o posto e vá à parte "Risco e laudo".',
          'Preencha o percentual ou marque "O posto dá adicional de periculosidade", com os dados do laudo.',
          'Diga desde quando vale e salve. A folha paga a quem trabalhou no posto.',
        ],
        dica: 'Se só uma das funções do posto tem direito, marque na ficha de cada pessoa dela, em "Adicionais de risco".',
      },
      {
        titulo: 'Mudar o cliente, o lugar ou os feriados de um posto',
        passos: [
          'Abra o posto e mude o que for preciso.',
          'Em "O que mudou no posto", diga a partir de que dia, ou que sempre foi assim, se estava errado.',
          'Salve. A folha, o ponto e a medição contam os dias de antes como o posto era.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'A equipe não consegue bater o ponto no posto.',
        oQueFazer:
          'Veja se o lugar no mapa está certo e se o raio cobre onde as pessoas ficam. Desmarque "Recusar o registro feito fora da cerca" para aceitar a batida e só marcá-la.',
      },
      {
        sintoma: 'Um posto fechado ainda tem pessoas na equipe.',
        oQueFazer:
          'Elas recebem sem ter onde trabalhar, e não se lhes contam faltas. Em "Escalas", passe cada uma para outro posto.',
      },
    ],
  },
  {
    id: 'extras-a-pagar',
    titulo: 'Extras a pagar: as diárias de quem cobriu',
    resumo: 'Cada cobertura paga por diária, com o valor da tabela no dia em que foi lançada.',
    palavras: ['diária', 'freelancer', 'cobertura', 'pagamento de extra'],
    telas: ['extras-a-pagar'],
    tarefas: [
      {
        titulo: 'Enviar as diárias para pagamento',
        passos: [
          'Em "Pendentes", confira o dia, o posto e o valor.',
          'Marque os que estão certos, ou "Marcar todos os que estão a pagar".',
          'Aperte "Enviar para pagamento" e confirme em "Marcar como enviado".',
        ],
        fotos: [{ tela: 'geral:extras-a-pagar', passo: 1 }],
        dica: 'A operação confere; quem envia é o Financeiro ou um Admin.',
      },
    ],
    problemas: [
      {
        sintoma: 'Um extra está "Sem valor na tabela".',
        oQueFazer: 'Grave o valor daquela função em "Valores do extra".',
      },
      {
        sintoma: 'Um extra pede que se confira se a pessoa veio.',
        oQueFazer:
          'Pergunte no posto. Se não veio, lance a falta na Agenda da Escala ou na Frequência dela: o extra fica "Cancelado". Se veio, não há nada a fazer: ele paga-se.',
      },
      {
        sintoma: 'Um extra ficou "Cancelado", e a pessoa trabalhou.',
        oQueFazer:
          'Não há batida nem ronda dela nesse posto, e nesse dia tinha uma ausência ou a escala zerada, já tinha saído da empresa, estava noutro posto, ou este estava desativado. Corrija isso, ou digite a batida que falta: o extra volta a "A pagar".',
      },
    ],
  },
  {
    id: 'valores-do-extra',
    titulo: 'Valores do extra: quanto vale uma diária',
    resumo: 'O valor de um dia de cada função. A linha de um posto vale mais que a da tabela geral.',
    palavras: ['tabela de diárias', 'preço da diária'],
    telas: ['valores-do-extra'],
    tarefas: [
      {
        titulo: 'Dizer quanto vale a diária de uma função',
        passos: [
          'Aperte "Novo valor".',
          'Escolha se vale na "Tabela geral" ou "Só num posto", e a "Função".',
          'Digite o "Valor da diária" e aperte "Gravar o valor".',
        ],
        fotos: [{ tela: 'geral:valores-do-extra', passo: 1 }],
        dica: 'Os extras já lançados com valor não mudam.',
      },
    ],
  },
]
