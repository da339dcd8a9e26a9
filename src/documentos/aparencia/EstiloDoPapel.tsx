/*
 * Draws a form for one layout drawing and keeps no state of its own: the values shown come from
 * desenho, and an edit goes back to the parent as a function that turns the current drawing into
 * the next. Three small helpers build those functions, one for each part of the drawing that can
 * be edited here, and merge in just the fields that changed. The table styles are picked from live
 * miniatures, for which one function chooses the borders and a small component applies them to
 * fixed rows. The parent has to apply the function and pass the new desenho back, or the fields
 * keep showing the old values.
 */
import {
  type DesenhoDoLayout,
  ESTILOS_DE_TABELA,
  type MarcaDagua,
  type Numeracao,
  type TemaDoLayout,
} from '@/data/papel/desenho'
import { juntarClasses } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { contrasteEntreCores } from '@/data/ui/cor'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { ALINHAMENTOS, Cor, Escolha, Numero } from '../editor/controles'
import { NOMES_DAS_FONTES } from './faixa/PainelDoElemento'

/**
 * Taken from the theme type itself, so a style added there makes the Record of names below fail to
 * compile until it gets a label.
 */
type EstiloDaTabela = TemaDoLayout['tabela']

/**
 * Labels shown under the miniatures. The order of the buttons comes from ESTILOS_DE_TABELA, not
 * from the order of these keys.
 */
const NOMES_DAS_TABELAS: Record<EstiloDaTabela, string> = {
  padrao: 'Padrão',
  minimalista: 'Minimalista',
  escura: 'Cabeçalho cheio',
  grade: 'Grade',
  zebra: 'Zebra',
  linhas: 'Linhas',
}
/**
 * The label of each format is a worked sample of its result, so the person chooses by how the
 * number will look instead of by a format name.
 */
const NUMERACOES: Record<Numeracao['formato'], string> = {
  'pagina-x-de-y': 'Página 1 de 3',
  'x-de-y': '1 de 3',
  'pagina-x': 'Página 1',
}

/**
 * The first item of each pair is also the React key of its row, so names must stay unique. Three
 * rows are enough for the zebra style to show one shaded row between two plain ones.
 */
const LINHAS = [
  ['Portaria', '1.200,00'],
  ['Limpeza', '980,00'],
  ['Ronda', '640,00'],
] as const

/**
 * Builds the styles of all six table kinds and picks one by key. The result is a pair: cabecalho
 * goes on each header cell and celula on each body cell. Only padrao and escura use cor; with
 * '#0f766e', padrao gives a header line of '1.5px solid #0f766e' and escura a header filled with
 * that colour. The stripes of zebra and the outer lines of minimalista belong to the whole row or
 * table, so AmostraDaTabela adds them.
 */
function bordasDaAmostra(estilo: EstiloDaTabela, cor: string) {
  // Shared by grade, which draws it on all four sides of a cell, and linhas, which draws it below
  // the cell only.
  const risco = '1px solid #cbd5e1'
  return {
    padrao: { cabecalho: { borderBottom: `1.5px solid ${cor}` }, celula: {} },
    escura: { cabecalho: { background: cor, color: '#ffffff' }, celula: {} },
    grade: { cabecalho: { border: risco }, celula: { border: risco } },
    minimalista: { cabecalho: { borderBottom: '0.5px solid #0f172a' }, celula: {} },
    zebra: { cabecalho: { borderBottom: '1px solid #94a3b8' }, celula: {} },
    linhas: { cabecalho: { borderBottom: risco }, celula: { borderBottom: risco } },
  }[estilo]
}

/**
 * The table is hidden from screen readers because it is decoration inside a button whose name is
 * the style label next to it. Rows are counted from zero and zebra shades the odd ones: indexes 0,
 * 1, 2 leave Portaria and Ronda plain and shade Limpeza.
 */
function AmostraDaTabela({ estilo, cor }: { estilo: EstiloDaTabela; cor: string }) {
  const { cabecalho, celula } = bordasDaAmostra(estilo, cor)
  // Minimalista is framed by the same line above and below the table, heavier than the 0.5px one
  // under its header. For the other styles undefined leaves both borders unset.
  const regua = estilo === 'minimalista' ? '1px solid #0f172a' : undefined
  return (
    <table
      aria-hidden
      className="w-full border-collapse text-[11px] text-slate-900"
      style={{ borderTop: regua, borderBottom: regua }}
    >
      <thead>
        <tr>
          <th className="px-1.5 py-0.5 text-left" style={cabecalho}>
            Nome
          </th>
          <th className="px-1.5 py-0.5 text-right" style={cabecalho}>
            Valor
          </th>
        </tr>
      </thead>
      <tbody>
        {LINHAS.map(([nome, valor], i) => (
          <tr key={nome} style={{ background: estilo === 'zebra' && i % 2 ? '#f1f5f9' : undefined }}>
            <td className="px-1.5 py-0.5" style={celula}>
              {nome}
            </td>
            <td className="px-1.5 py-0.5 text-right" style={celula}>
              {valor}
            </td>
          </tr>
        ))}
      </tbody>
    </table>
  )
}

interface Props {
  desenho: DesenhoDoLayout
  /** A da empresa, para quem não escolheu outra só para os papéis. */
  corDaMarca: string
  /**
   * Receives a function instead of a finished drawing, so that a change is built on the drawing
   * current when it is applied, not on the one this render saw. The optional grupo is a text label
   * that says which fields the change touches.
   */
  aoMudar: (mudanca: (desenho: DesenhoDoLayout) => DesenhoDoLayout, grupo?: string) => void
}

/** O que vale para a folha inteira: letras, cores, tabelas, marca-d'água e número das páginas. */
export function EstiloDoPapel({ desenho, corDaMarca, aoMudar }: Props) {
  // These are read for display only. The helpers below spread atual instead, so an edit does not
  // write back stale copies of these three parts.
  const { tema, marcaDagua, numeracao } = desenho
  // Merges the given fields into the theme and leaves the rest of the drawing as it was. The label
  // comes from the field names: a new text colour sends 'tema:corTexto', and two fields at once
  // would be joined by a comma.
  const mudarTema = (campos: Partial<TemaDoLayout>) =>
    aoMudar(atual => ({ ...atual, tema: { ...atual.tema, ...campos } }), `tema:${Object.keys(campos)}`)
  // Same merge for the watermark, with its own 'agua:' prefix so that its labels never equal those
  // of the theme. Turning the watermark off sends only ativo, so text, size, angle and colour stay
  // in the drawing and are there again when it is turned back on.
  const mudarMarca = (campos: Partial<MarcaDagua>) =>
    aoMudar(atual => ({ ...atual, marcaDagua: { ...atual.marcaDagua, ...campos } }), `agua:${Object.keys(campos)}`)
  // Passes no grupo, unlike the other two. The format and position also survive switching the
  // numbering off, since only ativo changes.
  const mudarNumeracao = (campos: Partial<Numeracao>) =>
    aoMudar(atual => ({ ...atual, numeracao: { ...atual.numeracao, ...campos } }))
  // The fields of the watermark and of the numbering are mounted only while their box is ticked.
  // The notice about a text colour too close to white does not block anything here: the colour has
  // already gone through mudarTema when it appears.
  return (
    <div className="flex flex-col gap-5">
      <GradeDoFormulario>
        <CampoForm label="Letra do papel">
          <Selecao opcoes={NOMES_DAS_FONTES} value={tema.fonte} aoEscolher={fonte => mudarTema({ fonte })} />
        </CampoForm>
        <div>
          <Cor
            rotulo="Cor da marca nestes papéis"
            semCor
            valor={tema.corMarca}
            aoMudar={corMarca => mudarTema({ corMarca })}
          />
          {!tema.corMarca && <p className="mt-1 text-xs text-slate-600">Sem cor, vale a da identidade da empresa.</p>}
        </div>
        <div>
          <Cor rotulo="Cor do texto" valor={tema.corTexto} aoMudar={corTexto => mudarTema({ corTexto })} />
          {contrasteEntreCores(tema.corTexto, '#ffffff') < 4.5 && (
            <AvisoEmLinha>Clara demais para ler no papel: ao salvar, volta a ser a padrão.</AvisoEmLinha>
          )}
        </div>
      </GradeDoFormulario>
      <GrupoForm label="Tabelas">
        <div className="grid grid-cols-2 gap-2 sm:grid-cols-3 xl:grid-cols-6">
          {ESTILOS_DE_TABELA.map(estilo => (
            <button
              key={estilo}
              type="button"
              aria-pressed={tema.tabela === estilo}
              onClick={() => mudarTema({ tabela: estilo })}
              className={juntarClasses(
                'flex flex-col gap-2 rounded-lg border bg-white p-2.5 text-left text-sm',
                tema.tabela === estilo ? 'border-marca-600 ring-1 ring-marca-600' : 'border-slate-300',
              )}
            >
              <AmostraDaTabela estilo={estilo} cor={corDaMarca} />
              {NOMES_DAS_TABELAS[estilo]}
            </button>
          ))}
        </div>
      </GrupoForm>
      <SubsecaoDoFormulario titulo="Marca-d'água">
        <LinhaDeMarcar checked={marcaDagua.ativo} aoMudar={ativo => mudarMarca({ ativo })}>
          Escrever uma marca-d'água em cada página
        </LinhaDeMarcar>
        {marcaDagua.ativo && (
          <GradeDoFormulario minimo="9rem">
            <CampoForm label="Texto da marca">
              <CampoTexto maxLength={40} value={marcaDagua.texto} aoMudar={texto => mudarMarca({ texto })} />
            </CampoForm>
            <Numero
              rotulo="Tamanho"
              sufixo="pt"
              minimo={20}
              maximo={160}
              valor={marcaDagua.tamanho}
              aoMudar={tamanho => mudarMarca({ tamanho })}
            />
            <Numero
              rotulo="Inclinação"
              sufixo="°"
              minimo={-90}
              maximo={90}
              valor={marcaDagua.angulo}
              aoMudar={angulo => mudarMarca({ angulo })}
            />
            <Numero
              rotulo="Força"
              sufixo="%"
              minimo={1}
              maximo={40}
              valor={marcaDagua.opacidade}
              aoMudar={opacidade => mudarMarca({ opacidade })}
            />
            <Cor rotulo="Cor da marca-d'água" valor={marcaDagua.cor} aoMudar={cor => mudarMarca({ cor })} />
          </GradeDoFormulario>
        )}
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario titulo="Número das páginas">
        <LinhaDeMarcar checked={numeracao.ativo} aoMudar={ativo => mudarNumeracao({ ativo })}>
          Numerar as páginas
        </LinhaDeMarcar>
        {numeracao.ativo && (
          <GradeDoFormulario>
            <CampoForm label="Como se escreve">
              <Selecao
                opcoes={NUMERACOES}
                value={numeracao.formato}
                aoEscolher={formato => mudarNumeracao({ formato })}
              />
            </CampoForm>
            <Escolha
              rotulo="Onde fica"
              opcoes={ALINHAMENTOS}
              valor={numeracao.posicao}
              aoMudar={posicao => mudarNumeracao({ posicao })}
            />
          </GradeDoFormulario>
        )}
      </SubsecaoDoFormulario>
    </div>
  )
}
