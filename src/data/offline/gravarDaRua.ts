import { gravarComPendencia } from './gravarComPendencia'
import { dispensarPendencia } from './pendencias'

/**
 * O que se faz na rua, também sem sinal: responde se já chegou ao servidor, ou se ficou no aparelho e segue depois. Lança
 * a recusa que vem a tempo: quem está na tela a ouve dela, e o aviso do pé da página não a repete.
 */
export async function gravarDaRua(gravacao: Promise<unknown>, rotulo: string, esperaMs?: number): Promise<boolean> {
  const { sincronizado, rejeitado, pendenciaId } = await gravarComPendencia(gravacao, esperaMs, rotulo)
  if (!rejeitado) return sincronizado
  if (pendenciaId) dispensarPendencia(pendenciaId)
  await gravacao
  return false
}
