/*
 * Draws the platform status card: one row per line returned by useSituacaoDaPlataforma, with a
 * link to the section on the left and a coloured badge on the right. The hook owns the reading and
 * the state; the button just calls its recarregar.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { enderecoDaSecao } from '../console/enderecoDaSecao'
import { SeloDoEstado } from './SeloDoEstado'
import { useSituacaoDaPlataforma } from './useSituacaoDaPlataforma'

/**
 * Keys must match the secao values the hook emits. The type accepts any string, so a section added
 * there without a label here still compiles and renders a link with no text.
 */
const ROTULOS: Readonly<Record<string, string>> = {
  lacre: 'Certificado do lacre',
  assinatura: 'Assinatura na nuvem',
  banco: 'Conexão com bancos',
  convencoes: 'Convenções coletivas',
  'base-fiscal': 'Base fiscal',
}

/** Cada parte da plataforma numa linha, que leva à seção em que se resolve. */
export function SituacaoDaPlataforma() {
  const { linhas, recarregar } = useSituacaoDaPlataforma()
  return (
    <Cartao>
      <CartaoTitulo
        acoes={
          <Botao variante="escritorio" onClick={recarregar}>
            Conferir de novo
          </Botao>
        }
      >
        Situação da plataforma
      </CartaoTitulo>
      <ul className="divide-y divide-slate-200 text-sm">
        {linhas.map(({ secao, estado, texto }) => (
          <li key={secao} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 py-2">
            <LinkDeRota to={enderecoDaSecao(secao)} className="text-marca-700 underline">
              {ROTULOS[secao]}
            </LinkDeRota>
            <SeloDoEstado estado={estado}>{texto}</SeloDoEstado>
          </li>
        ))}
      </ul>
    </Cartao>
  )
}
