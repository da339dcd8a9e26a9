/*
 * Draws a gauge of how much of the contracted equipment is in place across the posts in the
 * panel's scope. useBensDoRecorte supplies the posts with their coverage lines; the card flattens
 * those lines, summarises them as if they belonged to a single post, and turns the shortfall into
 * a percentage. Without data it shows the reading-state card, and with nothing contracted it
 * renders nothing.
 */
import { PackageCheck } from 'lucide-react'
import { fraseDoResumoDoPosto, resumoDoPosto } from '@/almoxarifado/postos/patrimonioPosto'
import { somaDe } from '@/data/empresa/somaDe'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MotivoDoCartao, SoDePerto } from '../../quadro/moldura/linhas'
import { MedidorDoCartao } from '../../quadro/moldura/MedidorDoCartao'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { ABRIR_O_PATRIMONIO, useBensDoRecorte } from './useBensDoRecorte'

const TITULO = 'Equipamento previsto × encontrado'

export function CartaoEquipamentoPrevisto() {
  const { bens, leitura } = useBensDoRecorte()
  if (!bens) return <CartaoSemLeitura titulo={TITULO} icone={<PackageCheck />} leitura={leitura} />
  const { porPosto, semFicha } = bens
  const linhas = porPosto.flatMap(posto => posto.linhas)
  const previsto = somaDe(linhas, linha => linha.previsto)
  // With nothing planned there is no ratio to show, and leaving here also keeps the division below
  // from being by zero.
  if (!previsto) return null
  const resumo = resumoDoPosto(linhas)
  const { faltando, indisponiveis, foraDoLugar } = resumo
  // Covered means planned minus missing: 40 planned with 6 missing gives 34, a gauge at 85% and
  // the label 34/40.
  const coberto = previsto - faltando
  const pct = (coberto / previsto) * 100
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<PackageCheck />}
      tom={tomDoPercentual(pct)}
      rodape={[
        `${coberto} de ${previsto} previstos em ${porPosto.length} posto(s)`,
        fraseDoResumoDoPosto(resumo),
        indisponiveis > 0 && `${indisponiveis} na assistência ou extraviado(s) — não cobrem o contrato`,
        foraDoLugar > 0 && `${foraDoLugar} com a equipe que deveria ficar no posto`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={ABRIR_O_PATRIMONIO}
    >
      <MedidorDoCartao
        pct={pct}
        rotulo={faltando ? `faltam ${faltando} no posto` : 'o previsto do contrato está coberto'}
        apoio={`${coberto}/${previsto}`}
      />
      {semFicha > 0 && (
        <MotivoDoCartao>
          {semFicha} bem(ns) ainda sem ficha montada pelo servidor
          <SoDePerto>
            {' '}
            — eles não entram nesta conta, e "não entrar" não é o mesmo que "não faltar". A rodada de derivação passa a
            cada 10 minutos.
          </SoDePerto>
        </MotivoDoCartao>
      )}
    </MolduraDoCartao>
  )
}
