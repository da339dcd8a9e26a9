/*
 * Holds the help articles about documents as plain data, with no logic. An article is tied to its
 * screens by `telas` and carries tasks made of steps in order; questions, problems, tips and
 * photos appear only where they are needed. The steps quote the labels of the screens word for
 * word: "Folha inteira", "Modelos prontos", "Recuperar" and "Salvar os textos", for example, are
 * texts of `EditorDoPapel`. Whoever renames a tab or a button there has to change the step here
 * too, since nothing links the two.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * `palavras` brings terms that people may use and the title lacks, such as "carteirinha" for the
 * badge. In `fotos`, `passo: 2` belongs to a task with two steps, so it counts from one; a step
 * put in before it means changing the number. Some answers describe behaviour kept elsewhere:
 * "Recuperar" speaks only of the drawing because that is what the editor stores as a draft on
 * leaving, and going back to an old header ends in "Salvar" because the old version is only loaded
 * into the working copy.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'modelos-de-documentos',
    titulo: 'Modelos de documentos: escrever uma vez e emitir com número',
    resumo: 'Declarações, termos, avisos e contratos da empresa, preenchidos com os dados dos cadastros.',
    palavras: ['declaração', 'termo', 'contrato', 'comunicado', 'recibo', 'ata', 'autorização', 'emitir documento'],
    telas: ['modelos-documentos'],
    tarefas: [
      {
        titulo: 'Criar um modelo a partir de um pronto',
        passos: [
          'Abra "Modelos prontos" e aperte "Usar este" no que mais se parece com o que você precisa.',
          'Mude o texto na folha. Para pôr o nome da pessoa, o CNPJ ou a data, clique no dado em "Campos", ou digite / no texto.',
          'O que não está em cadastro nenhum fica em "Perguntar ao emitir".',
          'Aperte "Publicar".',
        ],
        dica: 'Um bloco pode sair só em alguns documentos: clique nele e escolha o dado em "Sai".',
      },
      {
        titulo: 'Emitir um documento',
        passos: [
          'Aperte "Emitir" na linha do modelo.',
          'Marque para quem é, e responda às perguntas.',
          'Aperte "Emitir": sai um papel numerado para cada um, todos numa impressão só.',
        ],
        dica: 'Se faltar um dado, o sistema diz qual é e pergunta por que emitir assim. Ele sai como uma linha, para preencher à caneta.',
      },
      {
        titulo: 'Abrir de novo um documento que já saiu',
        passos: ['No menu da linha do modelo, escolha "Documentos emitidos".', 'Aperte "Abrir".'],
      },
    ],
    perguntas: [
      {
        pergunta: 'Mudei o modelo. O que já saiu muda também?',
        resposta: 'Não. Cada documento emitido abre sempre como saiu, com o texto e os dados daquele dia.',
      },
      {
        pergunta: 'Como volto ao texto de antes?',
        resposta:
          'Abra o modelo, aperte "Versões", no alto, e depois "Voltar a esta versão". Grave para ela voltar a valer.',
      },
    ],
  },
  {
    id: 'central-de-layout',
    titulo: 'Central de Layout: o cabeçalho e as palavras de cada papel',
    resumo: 'Como saem os papéis que a empresa imprime: cabeçalho, rodapé, tabelas, número das páginas e textos.',
    palavras: ['logo no papel', 'timbre', 'papel timbrado', 'rodapé', "marca-d'água", 'mudar o texto do aviso'],
    telas: ['central-layout'],
    tarefas: [
      {
        titulo: 'Pôr a cara da empresa em todos os papéis',
        passos: [
          'Com "Tema geral" escolhido em "Papel", abra "Modelos prontos" e aperte "Aplicar" no que preferir.',
          'Em "Cabeçalho", arraste o que quiser mudar de lugar. "Inserir" põe textos, linhas, formas, imagens e o logo.',
          'Veja como fica em "Folha inteira" e aperte "Salvar".',
        ],
        dica: 'O tema vale para todo papel que não tem layout próprio. Para um papel só, escolha-o em "Papel" e depois "Layout próprio".',
      },
      {
        titulo: 'Mudar as palavras de um papel',
        passos: [
          'Escolha o papel e abra "Textos".',
          'Escreva o que quiser. O que está entre chaves duplas, o papel preenche sozinho.',
          'Em "Partes do papel" se muda a ordem, se esconde uma parte e se acrescenta um bloco. Aperte "Salvar os textos".',
        ],
      },
      {
        titulo: 'Voltar a um cabeçalho de antes',
        passos: ['Abra "Versões" e aperte "Voltar a esta" na que quiser.', 'Confira o desenho e aperte "Salvar".'],
      },
    ],
    problemas: [
      {
        sintoma: 'Saí da tela sem salvar.',
        oQueFazer: 'O desenho ficou guardado neste navegador: abra o mesmo papel e aperte "Recuperar".',
      },
    ],
  },
  {
    id: 'crachas',
    titulo: 'Crachás: desenhar, imprimir e saber se ainda valem',
    resumo: 'O crachá de cada empresa, com o QR que mostra a qualquer pessoa se ele ainda vale.',
    palavras: ['crachá', 'carteirinha', 'identificação do vigilante', 'IN 340', 'QR do crachá', 'reimprimir'],
    telas: ['crachas'],
    tarefas: [
      {
        titulo: 'Imprimir crachás',
        passos: [
          'Em "Emitir", marque quem vai receber. Quem não pode sair agora aparece em "Fica de fora", com o motivo.',
          'Aperte "Imprimir crachás" e imprima a folha que se abre.',
          'Responda "Sim, saíram bem": só então os crachás antigos dessas pessoas deixam de valer.',
        ],
      },
      {
        titulo: 'Desenhar um modelo',
        passos: [
          'Em "Estúdio", aperte "Novo modelo", escolha a empresa, a cor e um desenho, e depois "Abrir no estúdio".',
          'Aperte um elemento para mudar a letra e as cores; arraste-o para o lugar. Em "Pôr" estão os campos e as formas.',
          'Veja em "Conferência" o que ainda falta e aperte "Salvar modelo".',
        ],
        dica: 'A emissão usa o modelo marcado como "Modelo padrão da empresa".',
      },
      {
        titulo: 'Guardar a assinatura da empresa',
        passos: ['Em "Assinaturas", aperte "Desenhar a assinatura" e diga o nome e o cargo de quem assina.'],
        dica: 'Sem ela, os crachás de vigilante da empresa não são impressos.',
      },
    ],
    perguntas: [
      {
        pergunta: 'Perderam um crachá. O que faço?',
        resposta:
          'Imprima outro e responda "Sim, saíram bem": quem apontar o celular para o perdido lê que é inválido.',
      },
      {
        pergunta: 'E quando a pessoa sai da empresa?',
        resposta:
          'O crachá deixa de valer sozinho no dia seguinte ao último trabalhado. Se ela voltar, imprima outro: o antigo não torna a valer.',
      },
    ],
  },
  {
    id: 'cartas-de-apresentacao',
    titulo: 'Cartas de apresentação: quem foi apresentado a cada posto',
    resumo: 'As cartas que apresentam uma pessoa ao posto do cliente, com o número e a situação de cada uma.',
    palavras: ['carta', 'apresentar ao cliente', 'cobertura'],
    telas: ['cartas-apresentacao'],
    tarefas: [
      {
        titulo: 'Achar e imprimir uma carta',
        passos: ['Busque pela pessoa, pelo número ou pelo posto.', 'Aperte "Imprimir": saem duas vias.'],
        fotos: [{ tela: 'geral:cartas-de-apresentacao', passo: 2 }],
        dica: 'Uma carta nova se faz na ficha do colaborador, na parte "Documentos".',
      },
      {
        titulo: 'Quando alguém recusa assinar a carta',
        passos: [
          'Aperte "Enviada para assinar", na linha da carta, para ler o motivo.',
          'Aperte "Cancelar" e emita outra na ficha do colaborador.',
        ],
      },
    ],
  },
]
