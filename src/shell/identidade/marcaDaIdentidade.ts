import { corPadraoDaMarca, type MarcaDoPapel } from '@/data/papel/layouts'
import type { IdentidadeVisual } from './identidade'

/** A marca de um papel que não é de nenhuma empresa do grupo em particular. */
export const marcaDaIdentidade = (identidade: Partial<IdentidadeVisual>): MarcaDoPapel => ({
  empresa: identidade.nomeExibicao || 'Empresa',
  cor: identidade.corPrimaria || corPadraoDaMarca,
  logoDataUrl: identidade.logoDataUrl || null,
  sublinha: identidade.slogan || null,
})
