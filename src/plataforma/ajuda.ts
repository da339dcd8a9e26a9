/*
 * Holds the help article on demonstration data as plain Portuguese text, tied to the `gerador`
 * screen, with keywords, step-by-step tasks and a known problem with its remedy.
 */
import type { Artigo } from '@/data/salas/artigo'

/**
 * Button names quoted in the steps are ordinary strings, so renaming a button on the screen needs
 * the same change here, or the reader looks for a label that is gone.
 */
export const artigos: readonly Artigo[] = [
  {
    id: 'dados-de-exemplo',
    titulo: 'Dados de demonstração: mostrar o sistema com exemplos',
    resumo:
      'Enche um ambiente novo de clientes, postos e pessoas inventados, e tira-os antes de ele trabalhar a sério.',
    palavras: ['exemplo', 'demonstração', 'teste', 'limpar dados', 'produção'],
    telas: ['gerador'],
    tarefas: [
      {
        titulo: 'Pôr os exemplos no ambiente de um cliente',
        passos: [
          'Entre no ambiente dele pelo console, e confira o nome no alto da tela.',
          'Aperte "Gerar dados de exemplo", leia o aviso e aperte outra vez.',
        ],
      },
      {
        titulo: 'Tirar os exemplos antes de a empresa começar',
        passos: [
          'Aperte "Procurar dados de exemplo" e leia a lista: ela traz também o que se ligou a um exemplo.',
          'Confirme no botão de apagar, embaixo da lista.',
        ],
      },
    ],
    problemas: [
      {
        sintoma: 'Uma ficha de exemplo ficou depois da limpeza.',
        oQueFazer: 'Ela já tem histórico, como uma folha fechada. Exclua-a pela própria ficha.',
      },
    ],
  },
]
