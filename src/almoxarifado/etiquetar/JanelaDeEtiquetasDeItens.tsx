/*
 * Shows the window that prints labels for stock items. The list of labels, the number of sheets
 * and the preview are derived on each render from the items and the user's choices, and printing
 * uses that same list. The count is checked first, then the tab may be opened, and the PDF code is
 * loaded after that.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { ItemDoAlmoxarifado, LocalDoAlmoxarifado } from '../tiposDoMaterial'
import { CamposDaFolha } from './CamposDaFolha'
import { entregarEtiquetas, MAIS_ETIQUETAS } from './entregarEtiquetas'
import { type ComoEtiquetar, montarEtiquetas } from './etiquetasDeItem'
import { folhasNecessarias, MODELOS_DE_ETIQUETA, modeloDeEtiqueta } from './modelosDeEtiqueta'
import { PreviaDaEtiquetaDoItem } from './PreviaDaEtiquetaDoItem'

interface Props {
  itens: readonly ItemDoAlmoxarifado[]
  locais: readonly LocalDoAlmoxarifado[]
  aoFechar: () => void
}

/**
 * Returns the reason that blocks the print, or null when the count is accepted. The limit itself
 * passes: 1,500 labels are accepted and 1,501 are not. The message spells the limit out, so it has
 * to change together with `MAIS_ETIQUETAS`.
 */
function problemaDasEtiquetas(quantas: number): string | null {
  if (!quantas) return 'Escolha pelo menos um item.'
  return quantas > MAIS_ETIQUETAS
    ? `São ${quantas.toLocaleString('pt-BR')} etiquetas — imprima em partes de até 1.500.`
    : null
}

export function JanelaDeEtiquetasDeItens({ itens, locais, aoFechar }: Props) {
  // Holds the id, and the model is looked up from it on each render. The first model is the
  // starting choice.
  const [idDoModelo, setModelo] = useState<string>(MODELOS_DE_ETIQUETA[0].id)
  const [{ copias, primeira }, mudarFolha] = useState({ copias: 1, primeira: 1 })
  const [modo, setModo] = useState<ComoEtiquetar['modo']>('item')
  // Holds the name that goes on the label, not an id. When no name is chosen, `montarEtiquetas`
  // gets null.
  const [local, setLocal] = useState('')
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDeErro(erro, 'gerar as etiquetas') })

  const modelo = modeloDeEtiqueta(idDoModelo)
  // Has one entry per printed label, copies included: a shirt in P and G plus an item without
  // sizes, at 2 copies in 'tamanho' mode, give 6 entries.
  const etiquetas = montarEtiquetas(itens, { copias, modo, local: local || null })
  // The places skipped on the first sheet count too, so a later start can add a sheet to the same
  // number of labels.
  const folhas = folhasNecessarias(modelo, etiquetas.length, primeira)
  // A grid may hold empty entries, so it counts only if at least one is filled. Otherwise the
  // choice of one label per size is not shown.
  const temTamanhos = itens.some(({ grade }) => grade?.some(Boolean))

  const imprimir = () =>
    gravar(async () => {
      // Checked before `entregarEtiquetas`, so a refused request does not open a tab.
      const problema = problemaDasEtiquetas(etiquetas.length)
      if (problema) throw new Error(problema)
      // May open a tab, which browsers allow only close to the click, so no wait should be added
      // before it.
      await entregarEtiquetas(`etiquetas-almoxarifado-${modelo.id}.pdf`, async () => {
        // The import sits inside the callback because it is a wait: it runs once the tab has been
        // dealt with. It also keeps the PDF code out of the window's first load.
        const { gerarPdfDeEtiquetas } = await import('./pdfDasEtiquetasDeItem')
        return gerarPdfDeEtiquetas(etiquetas, modelo, primeira)
      })
      const s = etiquetas.length === 1 ? '' : 's'
      return `${etiquetas.length} etiqueta${s} pronta${s}. Imprima em tamanho real (100%).`
    })

  return (
    <Janela
      open
      title="Imprimir etiquetas"
      subtitulo={`${quantosPorExtenso(etiquetas.length, 'etiqueta', 'etiquetas')} em ${quantosPorExtenso(folhas, 'folha', 'folhas')}`}
      alterada={false}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Imprimir',
        fazendo: 'Montando…',
        gravando,
        icone: <Printer aria-hidden size={16} />,
        aoClicar: imprimir,
      }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Etiqueta" hint={modelo.descricao}>
            <Selecao value={idDoModelo} opcoes={MODELOS_DE_ETIQUETA} aoEscolher={setModelo} />
          </CampoForm>
          <CampoForm label="Almoxarifado na etiqueta">
            <Selecao
              value={local}
              vazio="Não mostrar"
              opcoes={locais.map(({ nome }) => ({ id: nome, nome }))}
              aoEscolher={setLocal}
            />
          </CampoForm>
          <CamposDaFolha
            folha={modelo}
            copias={copias}
            primeira={primeira}
            mudar={campos => mudarFolha(atual => ({ ...atual, ...campos }))}
          />
        </GradeDoFormulario>
        {temTamanhos && (
          <LinhaDeMarcar
            checked={modo === 'tamanho'}
            aoMudar={marcado => setModo(marcado ? 'tamanho' : 'item')}
            detalhe="Ao ler a etiqueta, o tamanho já vem escolhido."
          >
            Uma etiqueta para cada tamanho
          </LinhaDeMarcar>
        )}
        {etiquetas[0] && <PreviaDaEtiquetaDoItem etiqueta={etiquetas[0]} modelo={modelo} />}
      </div>
    </Janela>
  )
}
