/*
 * Builds the side forms of the television editor: one for the selected block, one for the open
 * screen and its panel, one for the look shared by the televisions. They keep no draft of the
 * layout or the colours; they show what comes in the props and send changes up through callbacks.
 * Block, screen and panel changes go up as partial objects that the caller merges, while the
 * appearance form sends the whole cores object back.
 */
import { Copy, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { CampoDeCor } from '@/shell/identidade/CampoDeCor'
import { empresaDaPeca } from '../../quadro/arranjo/idDaPeca'
import { escolherTemaDaTv, fundoPadraoDaTv } from '../../quadro/cores/temaDaTv'
import { alturaMaximaDaPeca, colunasDaGrade } from '../../quadro/grade/gradeDaTv'
import type {
  BlocoDoPainel,
  CoresDoPainel,
  PainelTv,
  PosicaoNaParede,
  TelaDoPainelTv,
  TemaDaTv,
} from '../../quadro/tipos'
import { LINHAS, MAIOR_NOME, SEGUNDOS } from '../paineisTv'
import { CampoNumerico } from './CampoNumerico'

const Grupo = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section className="flex flex-col gap-2 border-t border-slate-200 pt-3">
    <h4 className="font-medium text-slate-900">{titulo}</h4>
    {children}
  </section>
)

interface PropsDoBloco {
  peca: PosicaoNaParede
  bloco: BlocoDoPainel | undefined
  /**
   * Receives just the side that changed, w or h; the caller fills in the rest from the current
   * piece.
   */
  aoMedir: (tamanho: Partial<Pick<PosicaoNaParede, 'w' | 'h'>>) => void
  /**
   * Gets the chosen company id, which becomes part of the piece id rather than a field of the
   * piece.
   */
  aoPrender: (empresaId: string) => void
  aoTirar: () => void
}

/**
 * The width limit depends on where the piece starts: at x = 3 it may take at most colunasDaGrade -
 * 3 columns, so it cannot pass the right edge. The height limit is fixed. The company choice
 * appears when the block has separaPorEmpresa and there are at least two visible companies.
 * Without a catalogue entry the title falls back to the piece id.
 */
export function AjustesDoBloco({ peca, bloco, aoMedir, aoPrender, aoTirar }: PropsDoBloco) {
  const { empresasVisiveis } = useEmpresa()
  return (
    <Grupo titulo={bloco?.titulo ?? peca.id}>
      <CampoNumerico
        rotulo="Colunas"
        valor={peca.w}
        min={1}
        max={colunasDaGrade - peca.x}
        aoMudar={w => aoMedir({ w })}
      />
      <CampoNumerico rotulo="Linhas" valor={peca.h} min={1} max={alturaMaximaDaPeca} aoMudar={h => aoMedir({ h })} />
      {bloco?.separaPorEmpresa && empresasVisiveis.length > 1 && (
        <CampoForm label="Empresa do bloco">
          <Selecao
            opcoes={empresasVisiveis}
            vazio="A do painel"
            value={empresaDaPeca(peca.id)}
            aoEscolher={aoPrender}
          />
        </CampoForm>
      )}
      <Botao variante="secundario" icone={<Trash2 size={16} />} onClick={aoTirar}>
        Tirar da parede
      </Botao>
    </Grupo>
  )
}

interface PropsDoPainel {
  painel: PainelTv
  tela: TelaDoPainelTv
  /**
   * chave travels with the change to the editor's history. The two name fields send one built from
   * an id, such as painel/ followed by the panel id, and the number fields send none.
   */
  aoMudarPainel: (novos: Partial<PainelTv>, chave?: string) => void
  aoMudarTela: (novos: Partial<TelaDoPainelTv>, chave?: string) => void
  aoDuplicarTela: () => void
  /** Ausentes no que não se pode tirar: um painel tem sempre uma tela. */
  aoTirarTela?: () => void
  /**
   * When undefined, its button is disabled instead of hidden, the same as for aoTirarTela.
   */
  aoTirarPainel?: () => void
}

export function AjustesDoPainel(props: PropsDoPainel) {
  const { painel, tela, aoMudarPainel, aoMudarTela, aoDuplicarTela, aoTirarTela, aoTirarPainel } = props
  const { empresasVisiveis } = useEmpresa()
  return (
    <>
      <Grupo titulo="Esta tela">
        <CampoForm label="Nome da tela">
          <CampoTexto
            value={tela.nome}
            maxLength={MAIOR_NOME}
            aoMudar={nome => aoMudarTela({ nome }, `tela/${tela.id}`)}
          />
        </CampoForm>
        <CampoNumerico
          rotulo="Segundos no ar"
          valor={tela.segundos}
          {...SEGUNDOS}
          aoMudar={segundos => aoMudarTela({ segundos })}
        />
        <CampoNumerico
          rotulo="Linhas da tela"
          valor={tela.linhas}
          {...LINHAS}
          aoMudar={linhas => aoMudarTela({ linhas })}
        />
        <div className="flex flex-wrap gap-2">
          <Botao variante="escritorio" icone={<Copy size={14} />} onClick={aoDuplicarTela}>
            Duplicar a tela
          </Botao>
          <Botao variante="escritorio" disabled={!aoTirarTela} onClick={aoTirarTela}>
            Tirar a tela
          </Botao>
        </div>
      </Grupo>
      <Grupo titulo="Este painel">
        <CampoForm label="Nome do painel">
          <CampoTexto
            value={painel.nome}
            maxLength={MAIOR_NOME}
            aoMudar={nome => aoMudarPainel({ nome }, `painel/${painel.id}`)}
          />
        </CampoForm>
        <CampoForm label="Empresa" hint="O login da televisão precisa ter acesso a ela.">
          <Selecao
            opcoes={empresasVisiveis}
            vazio="Todas as que o login vê"
            value={painel.empresaId}
            aoEscolher={empresaId => aoMudarPainel({ empresaId })}
          />
        </CampoForm>
        <p className="text-xs text-slate-600">Endereço: /tv/{painel.id}</p>
        <Botao variante="escritorio" disabled={!aoTirarPainel} onClick={aoTirarPainel}>
          Tirar o painel
        </Botao>
      </Grupo>
    </>
  )
}

/**
 * Record over TemaDaTv makes the type checker demand a label here for each theme; the keys are the
 * values stored in temaTv.
 */
const TEMAS: Record<TemaDaTv, string> = {
  escuro: 'Escuro',
  claro: 'Claro',
  marca: 'Com a cor da marca',
  livre: 'Com o fundo que eu escolher',
}
const DENSIDADES: Record<NonNullable<CoresDoPainel['densidadeTv']>, string> = {
  confortavel: 'Com respiro',
  compacta: 'Compacta',
}

interface PropsDaAparencia {
  cores: CoresDoPainel
  aoMudar: (cores: CoresDoPainel) => void
}

/**
 * Each change spreads cores first, so the fields not being edited are kept. Choosing livre also
 * stores a background in the same change: the one already there, or fundoPadraoDaTv when there is
 * none. Moving to another theme leaves fundoTv untouched, so a colour picked earlier returns when
 * livre is chosen again.
 */
export function AparenciaDaTv({ cores, aoMudar }: PropsDaAparencia) {
  // The resolved theme, not cores.temaTv as stored, drives both the select and whether the
  // background field shows.
  const tema = escolherTemaDaTv({ cores })
  return (
    <Grupo titulo="Aparência de todas as televisões">
      <CampoForm label="Tema">
        <Selecao
          opcoes={TEMAS}
          value={tema}
          aoEscolher={temaTv =>
            aoMudar({ ...cores, temaTv, ...(temaTv === 'livre' && { fundoTv: cores.fundoTv || fundoPadraoDaTv }) })
          }
        />
      </CampoForm>
      {tema === 'livre' && (
        <CampoForm label="Fundo">
          <CampoDeCor
            rotulo="Fundo"
            valor={cores.fundoTv || fundoPadraoDaTv}
            aoMudar={fundoTv => aoMudar({ ...cores, fundoTv })}
          />
        </CampoForm>
      )}
      <CampoForm label="Espaço nos blocos">
        <Selecao
          opcoes={DENSIDADES}
          value={cores.densidadeTv ?? 'confortavel'}
          aoEscolher={densidadeTv => aoMudar({ ...cores, densidadeTv })}
        />
      </CampoForm>
    </Grupo>
  )
}
