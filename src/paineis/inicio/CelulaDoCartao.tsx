/*
 * Draws one dashboard card inside its grid cell. CelulaDoCartao wraps the piece in the contexts a
 * card reads (period, own title, company seal, fixed height), and DesenhoDaPeca then finds the
 * component by the card id taken from the piece id. A piece id can also carry a company, in which
 * case the card is rendered under that company. The cell's outer size comes from estiloDaCelula,
 * which the grid applies to its own element.
 */
import { type CSSProperties, memo, type ReactNode, Suspense } from 'react'
import { nomeSemSufixoSocietario } from '@/data/empresa/escopo'
import { ContextoDoSelo } from '@/data/ui/graficos/SeloDaEmpresa'
import { useEmpresa } from '@/sessao/empresa'
import { EmpresaFixa } from '@/shell/empresa/EmpresaProvider'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { empresaDaPeca, idDoCartao } from '../quadro/arranjo/idDaPeca'
import { type Aparelho, colunasDaPeca, linhasPorAltura } from '../quadro/arranjo/larguras'
import { cartoesPorId } from '../quadro/catalogo'
import { RecorteDoPainel } from '../quadro/chao/ChaoDoPainel'
import { CartaoProtegido } from '../quadro/moldura/CartaoProtegido'
import { CartaoEsperando } from '../quadro/moldura/CartaoSemLeitura'
import { AlturaFixa, PeriodoDoCartao, TituloProprioDoCartao } from '../quadro/moldura/contextos'
import type { PeriodoDoPainel } from '../quadro/periodos'
import type { AlturaDaPeca, PecaDoPainel } from '../quadro/tipos'

/**
 * Pixels. With 'auto' no minimum is set and the content decides the height.
 */
const ALTURA_MINIMA_DA_CELULA: Readonly<Record<AlturaDaPeca, number | undefined>> = {
  auto: undefined,
  baixa: 140,
  media: 260,
  alta: 420,
}

export const estiloDaCelula = (
  { largura, altura }: Pick<PecaDoPainel, 'largura' | 'altura'>,
  aparelho: Aparelho,
): CSSProperties => ({
  gridColumnEnd: `span ${colunasDaPeca(largura, aparelho)}`,
  minHeight: ALTURA_MINIMA_DA_CELULA[altura],
})

/** O nome curto da empresa a que a peça está presa; nulo se a nenhuma. */
export function useEmpresaDaPeca(pecaId: string): string | null {
  const { empresasVisiveis } = useEmpresa()
  const empresaId = empresaDaPeca(pecaId)
  if (!empresaId) return null
  const empresa = empresasVisiveis.find(({ id }) => id === empresaId)
  // A piece may be tied to a company outside the visible ones; it then gets a generic label
  // instead of null, which would mean tied to none.
  return empresa ? nomeSemSufixoSocietario(empresa.nome) : 'Outra empresa'
}

/** O cartão de uma peça, com os dados da empresa a que ela está presa, qualquer que seja a do cabeçalho. */
export function DesenhoDaPeca({ pecaId }: { pecaId: string }) {
  const id = idDoCartao(pecaId)
  const Cartao = cartoesPorId.get(id)
  // An id with no registered component draws nothing. The non-null assertion below relies on every
  // id in cartoesPorId also being in the catalogue.
  if (!Cartao) return null
  const cartao = (
    <CartaoProtegido titulo={cartaoDoCatalogo(id)!.titulo}>
      <Suspense fallback={<CartaoEsperando />}>
        <Cartao />
      </Suspense>
    </CartaoProtegido>
  )
  const empresaId = empresaDaPeca(pecaId)
  if (!empresaId) return cartao
  return (
    <EmpresaFixa empresaId={empresaId}>
      <RecorteDoPainel>{cartao}</RecorteDoPainel>
    </EmpresaFixa>
  )
}

const NaAltura = ({ altura, children }: { altura: AlturaDaPeca; children: ReactNode }) =>
  altura === 'auto' ? children : <AlturaFixa linhas={linhasPorAltura[altura]}>{children}</AlturaFixa>

interface Props {
  peca: PecaDoPainel
  periodoDaTela: PeriodoDoPainel
}

/**
 * memo compares props by identity, so a rebuilt peca object renders again. useEmpresaDaPeca runs
 * here, above the EmpresaFixa that DesenhoDaPeca mounts, and so sees the companies of the page. A
 * period set on the piece wins over the one chosen on the screen.
 */
export const CelulaDoCartao = memo(({ peca, periodoDaTela }: Props) => (
  <PeriodoDoCartao periodo={peca.periodo ?? periodoDaTela}>
    <TituloProprioDoCartao value={peca.titulo ?? null}>
      <ContextoDoSelo value={useEmpresaDaPeca(peca.id)}>
        <NaAltura altura={peca.altura}>
          <DesenhoDaPeca pecaId={peca.id} />
        </NaAltura>
      </ContextoDoSelo>
    </TituloProprioDoCartao>
  </PeriodoDoCartao>
))
