import { contrasteEntreCores, ehCorDaMarca } from '@/data/ui/cor'
import { corPadraoDoSistema } from '@/shell/identidade/paleta'

export const corPadrao: string = corPadraoDoSistema

const BRANCO = '#ffffff'
const PRETO = '#0f172a'

/** O fundo na cor da empresa e o texto que se lê nele ao sol: muita cor de logotipo é clara demais para letras brancas. */
export function naCor(cor: string): { backgroundColor: string; color: string } {
  const fundo = ehCorDaMarca(cor) ? cor : corPadrao
  const contraste = (texto: string) => contrasteEntreCores(texto, fundo)
  return { backgroundColor: fundo, color: contraste(BRANCO) >= Math.min(4.5, contraste(PRETO)) ? BRANCO : PRETO }
}
