import type { ReactNode } from 'react'
import { useAlturaDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { EmpresaFixa } from '@/shell/empresa/EmpresaProvider'
import { ChaoDoPainelProvider } from '../../quadro/chao/ChaoDoPainel'
import { estiloDosGraficos, paletaDaTv, variaveisDaTv } from '../../quadro/cores/temaDaTv'
import type { PainelTv } from '../../quadro/tipos'
import { CabecalhoDaTv } from '../CabecalhoDaTv'
import type { ParedesEmEdicao } from './useEditorDaTv'

/** A televisão de sempre. O desenho é encolhido até caber na janela. */
export const TV = { largura: 1920, altura: 1080, cabecalho: 84, margens: 32 }

export const temaDaParede = (cores: ParedesEmEdicao['cores'], corDaMarca: string) => ({
  paleta: paletaDaTv({ cores }, corDaMarca),
  estilo: estiloDosGraficos({ config: { cores }, corDaMarca, tv: true }),
})

interface Props {
  painel: PainelTv
  marca: { nome: string; logo: string }
  tema: ReturnType<typeof temaDaParede>
  escala: number
  /** O que está na parede. */
  children: ReactNode
}

/** A tela como a televisão a mostra, no tamanho que cabe aqui. */
export function TvEncolhida({ painel, marca, tema, escala, children }: Props) {
  const [parede, altura] = useAlturaDoConteiner()
  return (
    <EmpresaFixa empresaId={painel.empresaId}>
      <ChaoDoPainelProvider modo="tv" emMontagem estilo={tema.estilo}>
        {/* O Safari não encolhe com `zoom` as letras miúdas; com `transform`, a parede ainda tomava o espaço inteiro. */}
        <div style={{ height: altura * escala }}>
          <div
            ref={parede}
            className="origin-top-left rounded-lg bg-(--tv-fundo) text-(--tv-texto)"
            style={
              {
                ...variaveisDaTv(tema.paleta),
                width: TV.largura,
                transform: `scale(${escala})`,
                '--s': escala,
              } as object
            }
          >
            <CabecalhoDaTv nome={marca.nome} logo={marca.logo} rotulo={painel.nome} comPresenca />
            <div className="p-4">{children}</div>
          </div>
        </div>
      </ChaoDoPainelProvider>
    </EmpresaFixa>
  )
}
