/** No celular o teclado cobriria metade da tela: um campo só o abre quando lhe tocam. */
export const temDedo = () => window.matchMedia?.('(pointer: coarse)').matches ?? false
