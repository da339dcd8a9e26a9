import { useMemo } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import type { IdentidadeVisual } from '@/shell/identidade/identidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'

type EmpresaNoPapel = Pick<Empresa, 'nome' | 'cnpj' | 'ativo'>

/** O cabeçalho dos papéis do material e dos bens, que são de todas as empresas do grupo. */
export function marcaDoPatrimonio(
  empresas: readonly EmpresaNoPapel[],
  { nomeExibicao, slogan, corPrimaria, logoDataUrl }: Partial<IdentidadeVisual>,
): MarcaDoPapel {
  const empresa = empresas.find(({ ativo }) => ativo !== false) ?? empresas[0]
  return {
    empresa: empresa?.nome || nomeExibicao || 'Patrimônio',
    sublinha: empresa?.cnpj ? `CNPJ ${formatarCnpj(empresa.cnpj)}` : slogan || null,
    cor: corPrimaria ?? null,
    logoDataUrl: logoDataUrl || null,
  }
}

/** Quem não lê as empresas tem o nome da casa. */
export function useMarcaDoPatrimonio(): MarcaDoPapel {
  const { data: empresas } = useCollection('empresas')
  const identidade = useIdentidadeVisual()
  return useMemo(() => marcaDoPatrimonio(empresas, identidade), [empresas, identidade])
}
