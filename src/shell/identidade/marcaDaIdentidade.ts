import { corPadraoDaMarca, type MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import type { IdentidadeVisual } from './identidade'

/** A marca de um papel que não é de nenhuma empresa do grupo em particular. */
export const marcaDaIdentidade = (identidade: Partial<IdentidadeVisual>): MarcaDoPapel => ({
  empresa: identidade.nomeExibicao || 'Empresa',
  cor: identidade.corPrimaria || corPadraoDaMarca,
  logoDataUrl: identidade.logoDataUrl || null,
  sublinha: identidade.slogan || null,
})

interface EmpresaDoPapel {
  nome: string
  cnpj?: string
  logoDataUrl?: string
}

/** A marca de um papel que sai em nome de uma empresa do grupo; sem saber qual, a do ambiente. */
export function marcaDaEmpresa(
  empresa: EmpresaDoPapel | null | undefined,
  identidade: Partial<IdentidadeVisual>,
): MarcaDoPapel {
  const doAmbiente = marcaDaIdentidade(identidade)
  if (!empresa) return doAmbiente
  return {
    empresa: empresa.nome,
    cor: doAmbiente.cor,
    logoDataUrl: empresa.logoDataUrl || doAmbiente.logoDataUrl,
    sublinha: empresa.cnpj ? `CNPJ ${formatarCnpj(empresa.cnpj)}` : null,
  }
}
