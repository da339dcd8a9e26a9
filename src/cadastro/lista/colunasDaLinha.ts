/** As larguras de uma linha da lista: os títulos por cima dela tomam as mesmas. */
export const COLUNAS_DA_LINHA = {
  nome: 'min-w-0 flex-[2]',
  estados: 'min-w-0 flex-[2]',
  lotacao: 'min-w-0 flex-[1.6]',
  admissao: 'w-25 shrink-0',
  /** O lugar dos três botões, ainda que a pessoa, ou quem olha, tenha menos: o resto da linha não sai do seu. */
  botoes: 'shrink-0 lg:w-27 lg:pointer-coarse:w-33',
}
