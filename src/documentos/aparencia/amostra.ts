import type { DesenhoDoLayout } from '@/data/papel/desenho'
import { valoresDoLayout } from '@/data/papel/documentoLayout'
import type { DadosDaFaixa } from '@/data/papel/faixas'
import { type MarcaDoPapel, marcaComIdentidade } from '@/data/papel/layouts'
import { ehCorDaMarca } from '@/data/ui/cor'
import { dadosDoExemplo } from './previa/papelDeExemplo'

/** No lugar do logo de quem ainda não mandou o seu: sem ele, a caixa do logo não se veria. */
const SEM_LOGO = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 240 100"><rect x="2" y="2" width="236" height="96" rx="12" fill="#f1f5f9" stroke="#94a3b8" stroke-width="3" stroke-dasharray="10 7"/><text x="120" y="62" font-family="sans-serif" font-size="34" text-anchor="middle" fill="#64748b">LOGO</text></svg>',
)}`

/** O que as faixas mostram enquanto se desenha: a marca da empresa e um documento de exemplo. */
export function dadosDaAmostra(
  relatorio: string,
  titulo: string,
  daEmpresa: MarcaDoPapel,
  layout: DesenhoDoLayout | null,
): DadosDaFaixa {
  const marca = marcaComIdentidade(daEmpresa)
  const papel = dadosDoExemplo({ relatorio, formato: 'lista', titulo, marca, layout })
  return {
    valores: valoresDoLayout(papel, Date.now()),
    corDaMarca: layout?.tema.corMarca ?? (ehCorDaMarca(marca.cor) ? marca.cor : '#0f172a'),
    logo: marca.logoDataUrl || SEM_LOGO,
    selo: papel.selo ?? null,
  }
}
