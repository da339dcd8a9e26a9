import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { formatarCnpj } from '@/data/texto/documento'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'

/**
 * O cabeçalho das listas do material e dos bens, que são de todas as empresas do grupo: o da primeira em uso. O que alguém assina
 * leva a marca de `useMarcaDaEmpresa` ou de `useMarcaDoPosto`.
 */
export function useCabecalhoDoAlmox(): MarcaDoPapel {
  const { data: empresas } = useCollection('empresas')
  const { nomeExibicao, slogan, corPrimaria, logoDataUrl } = useIdentidadeVisual()
  return useMemo(() => {
    const empresa = empresas.find(({ ativo }) => ativo !== false) ?? empresas[0]
    return {
      empresa: empresa?.nome || nomeExibicao,
      sublinha: empresa?.cnpj ? `CNPJ ${formatarCnpj(empresa.cnpj)}` : slogan || null,
      cor: corPrimaria,
      logoDataUrl: logoDataUrl || null,
    }
  }, [empresas, nomeExibicao, slogan, corPrimaria, logoDataUrl])
}
