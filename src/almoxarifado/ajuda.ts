/*
 * Holds the help texts of the warehouse and equipment screens as plain data, with no logic of its
 * own. Each article joins a title and summary, extra words, the ids of the screens it belongs to
 * and tasks written as ordered steps. The first article treats stock by quantity, and the others
 * treat equipment item by item. Button and tab names inside the steps are typed copies of what the
 * screens show, so renaming a button there leaves the text here unchanged.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * An article id and a screen id are different things: the article `patrimonio` points to the
 * screen `equipamentos`, and `auditoria-de-bens` to `auditoria-posto`. The photos follow the
 * article id after the "geral:" prefix, as in "geral:patrimonio". `fotos` and `dica` are optional
 * and belong to a task, not to the article; the import article has neither. The order of `passos`
 * is the order in which the person acts: equipment gets its number on saving, so the label is
 * printed after that, and a count is closed by someone other than who made it.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'almoxarifado',
    titulo: 'Almoxarifado: uniformes, EPI e material',
    resumo: 'O que há em estoque, o que saiu, para quem, e o que falta comprar.',
    palavras: ['estoque', 'uniforme', 'EPI', 'entrega de material', 'inventário', 'requisição de material'],
    telas: ['almoxarifado'],
    tarefas: [
      {
        titulo: 'Entregar uniforme ou material a uma pessoa',
        passos: [
          'Em "Saídas e entradas", aperte "Nova saída".',
          'Escolha quem recebe e os itens, com o tamanho e a quantidade.',
          'Se é para repor o que se perdeu, escolha o motivo "Reposição por perda ou extravio": o perdido deixa de ser cobrado.',
          'Peça a assinatura na tela e aperte "Gravar a saída".',
        ],
        fotos: [{ tela: 'geral:almoxarifado', passo: 1 }],
        dica: 'Errou? Abra o documento e aperte "Estornar": o estoque volta ao que era.',
      },
      {
        titulo: 'Dar entrada no que chegou',
        passos: [
          'Em "Saídas e entradas", nos outros documentos, escolha "Nova entrada".',
          'Ponha os itens, a quantidade e o preço, e aperte "Gravar a entrada".',
        ],
      },
      {
        titulo: 'Contar o estoque',
        passos: [
          'Em "Inventário", aperte "Nova contagem".',
          'Conte e digite cada item. O saldo não aparece, para não influenciar.',
          'Outra pessoa confere as diferenças e conclui.',
        ],
      },
    ],
  },
  {
    id: 'patrimonio',
    titulo: 'Patrimônio: cada equipamento e com quem está',
    resumo: 'Rádios, câmeras, notebooks, armas: cada um com o seu número, o lugar e a história.',
    palavras: ['equipamento', 'rádio', 'bem', 'termo de responsabilidade', 'conserto', 'etiqueta'],
    telas: ['equipamentos'],
    tarefas: [
      {
        titulo: 'Cadastrar um equipamento',
        passos: [
          'Aperte "Cadastrar bem", escolha o "Tipo" e preencha a marca e o número de série.',
          'Diga onde ele entra e salve. Ele ganha um número.',
          'Imprima a etiqueta e cole nele.',
        ],
        fotos: [{ tela: 'geral:patrimonio', passo: 1 }],
      },
      {
        titulo: 'Entregar a alguém ou receber de volta',
        passos: [
          'Abra a ficha do bem.',
          'Escolha "Entregar a alguém" ou "Receber de volta".',
          'Peça a assinatura e aperte "Registrar".',
        ],
      },
    ],
  },
  {
    id: 'importar-bens',
    titulo: 'Importar bens: da planilha para o patrimônio',
    resumo: 'Traz de uma planilha os equipamentos que a empresa já tem. Cada um ganha o seu número.',
    palavras: ['planilha de equipamentos', 'excel'],
    telas: ['importacao-bens'],
    tarefas: [
      {
        titulo: 'Importar uma planilha',
        passos: [
          'Escolha a planilha, com um equipamento por linha.',
          'Responda o que são os equipamentos que o sistema não reconheceu.',
          'Confira as linhas e cadastre. Depois, aperte "Imprimir as etiquetas".',
        ],
      },
    ],
  },
  {
    id: 'auditoria-de-bens',
    titulo: 'Auditoria de bens no posto: está tudo aqui?',
    resumo: 'Compara os equipamentos que se leem no posto com os que deveriam estar nele.',
    palavras: ['conferir equipamentos', 'inventário do posto'],
    telas: ['auditoria-posto'],
    tarefas: [
      {
        titulo: 'Conferir um posto',
        passos: [
          'Em "Onde você está", escolha o posto e aperte "Começar a conferência".',
          'Leia a etiqueta de cada equipamento.',
          'Se um é de outro lugar, aperte "Transferir para cá" ou "Deixar como está".',
          'Aperte "Fechar a conferência": aparece o que não foi encontrado.',
        ],
        fotos: [{ tela: 'geral:auditoria-de-bens', passo: 1 }],
      },
    ],
  },
  {
    id: 'ler-codigo',
    titulo: 'Ler código: abrir um equipamento pela etiqueta',
    resumo: 'Aponte a câmera para a etiqueta e faça o que precisa: entregar, receber, conferir.',
    palavras: ['QR', 'código de barras', 'etiqueta'],
    telas: ['ler-codigo'],
    tarefas: [
      {
        titulo: 'Ler uma etiqueta',
        passos: [
          'Escolha "Um código" e aponte a câmera para a etiqueta.',
          'Escolha o que fazer com o equipamento e confirme.',
        ],
        fotos: [{ tela: 'geral:ler-codigo', passo: 1 }],
        dica: 'Para muitos de uma vez, escolha "Vários bens".',
      },
    ],
  },
]
