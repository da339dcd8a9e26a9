/** O portal mostra o ponto e não o bate: quem só tem o acesso dele procuraria ali o botão. */
export const ONDE_SE_BATE_O_PONTO = 'O ponto pelo celular se bate com o "Acesso ao aplicativo", que se cria na ficha.'
