/*
 * Shows the window that prints labels for assets, with the preferences on one side and a preview
 * on the other. Each render derives the format, the drawings and any problem from the assets, the
 * preferences and the copies, so the preview and the print use the same drawings. A change of
 * preference is handed on to be stored at once, while copies and starting position live in this
 * component's state. Printing comes first, and marking the assets as printed follows it.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { CampoQuantidade } from '../itens/CampoQuantidade'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { Ativo } from '../tipos'
import { CamposDaFolha } from './CamposDaFolha'
import { imprimirEtiquetas, marcarImpressas, prepararEtiquetas } from './imprimirEtiquetas'
import { PreviaDaEtiqueta } from './PreviaDaEtiqueta'
import {
  CAMPOS_DA_ETIQUETA,
  type CampoDaEtiqueta,
  CONTEUDOS,
  FORMATO_LIVRE,
  FORMATOS_DE_ETIQUETA,
  formatoEscolhido,
  guardarPreferencias,
  type PreferenciasDeEtiqueta,
  preferenciasDeEtiqueta,
} from './preferenciasDeEtiqueta'

/**
 * In pixels. The height follows from the label's proportions.
 */
const LARGURA_DA_PREVIA = 320
/**
 * `Object.entries` widens the keys to string, and the cast gives the field type back. The
 * checkboxes appear in the order of this object.
 */
const CAMPOS = Object.entries(CAMPOS_DA_ETIQUETA) as [CampoDaEtiqueta, string][]

interface Props {
  ativos: readonly Ativo[]
  aoFechar: () => void
}

export function JanelaDeEtiquetasDeBens({ ativos, aoFechar }: Props) {
  const notificar = useToast()
  const { nomeExibicao } = useIdentidadeVisual()
  const { clientePorId } = useLugaresDoAlmox()
  const [preferencias, setPreferencias] = useState(preferenciasDeEtiqueta)
  // Kept apart from the preferences, so these two are not stored: each mount begins with one copy
  // at position 1.
  const [{ copias, primeira }, mudarFolha] = useState({ copias: 1, primeira: 1 })
  const { gravar, gravando } = useGravacao({ frase: erro => mensagemDeErro(erro, 'gerar as etiquetas') })

  // Merges the changed fields over the current ones. The merged object is built once and used
  // twice, because `preferencias` keeps its old value until the next render and storing that would
  // lose the change.
  const mudar = (campos: Partial<PreferenciasDeEtiqueta>) => {
    const novas = { ...preferencias, ...campos }
    setPreferencias(novas)
    guardarPreferencias(novas)
  }
  // May be null. `prepararEtiquetas` then answers with a problem asking to check the measures, and
  // no preview is drawn.
  const folha = formatoEscolhido(preferencias)
  // Runs on every render, so a change to a preference or to the copies updates the preview, the
  // warnings and what will be printed together. The starting position is not needed here; it
  // matters only when printing.
  const { desenhadas, problema } = prepararEtiquetas(ativos, folha, copias, {
    ...preferencias,
    empresa: nomeExibicao,
    // Gives undefined for a client that is not in the map, and the label then uses a general
    // wording for the owner.
    nomeDoCliente: id => clientePorId.get(id)?.nome,
  })
  // Assets that got no drawing: 10 assets and 8 drawings leave 2. When there is no `problema`,
  // this shows as a warning and does not stop the others from printing.
  const semEtiqueta = ativos.length - desenhadas.length

  // Failures are thrown inside the callback, not returned, so that they reach `gravar`, which was
  // given the wording for errors.
  async function imprimir() {
    await gravar(async () => {
      // Stops before anything is generated. The test on `folha` also narrows it to non-null for
      // the call below.
      if (problema || !folha) throw new Error(problema ?? '')
      // Has to finish before the assets are marked: if it throws, `marcarImpressas` is not reached
      // and no asset is recorded as printed when nothing came out.
      const quantas = await imprimirEtiquetas({ desenhadas, folha, copias, primeira })
      const onde = 'Imprima em tamanho real (100%).'
      // Given before the marking, so the user learns that the labels are ready even when the next
      // step fails.
      notificar(quantas === 1 ? `Etiqueta pronta. ${onde}` : `${quantas} etiquetas prontas. ${onde}`)
      try {
        // Marks just the assets that have a drawing. Those left out of the print keep their record
        // as it was.
        await marcarImpressas(desenhadas.map(({ ativo }) => ativo))
      } catch (erro) {
        // The `||` covers both an Error with an empty message and a thrown value that is not an
        // Error.
        const motivo = (erro instanceof Error && erro.message) || 'falha ao gravar'
        // By now the labels are out, so the message says so. A plain failure would read as if
        // nothing had been printed and lead to a second print.
        throw new Error(`As etiquetas saíram, mas não consegui marcar na ficha que foram impressas: ${motivo}`)
      }
      return ''
    })
  }

  return (
    <Janela
      open
      title={ativos.length === 1 ? `Etiqueta do ${ativos[0]!.patrimonio || 'bem'}` : 'Imprimir etiquetas'}
      subtitulo={ativos.length > 1 && quantosPorExtenso(ativos.length, 'bem', 'bens')}
      alterada={false}
      size="lg"
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Imprimir',
        fazendo: 'Montando…',
        gravando,
        icone: <Printer aria-hidden size={16} />,
        aoClicar: imprimir,
      }}
    >
      <div className="grid gap-5 sm:grid-cols-2">
        <div className="flex flex-col gap-4">
          <CampoForm label="Etiqueta">
            <Selecao
              value={preferencias.formato}
              opcoes={[...FORMATOS_DE_ETIQUETA, { id: FORMATO_LIVRE, nome: 'Outra medida, em rolo' }]}
              aoEscolher={formato => mudar({ formato })}
            />
          </CampoForm>
          {preferencias.formato === FORMATO_LIVRE && (
            <GradeDoFormulario minimo="7rem">
              <CampoForm label="Largura (mm)">
                <CampoQuantidade
                  valor={preferencias.larguraMm}
                  aoMudar={larguraMm => mudar({ larguraMm: larguraMm ?? 0 })}
                />
              </CampoForm>
              <CampoForm label="Altura (mm)">
                <CampoQuantidade
                  valor={preferencias.alturaMm}
                  aoMudar={alturaMm => mudar({ alturaMm: alturaMm ?? 0 })}
                />
              </CampoForm>
            </GradeDoFormulario>
          )}
          <CampoForm label="Código">
            <Selecao value={preferencias.conteudo} opcoes={CONTEUDOS} aoEscolher={conteudo => mudar({ conteudo })} />
          </CampoForm>
          <GradeDoFormulario minimo="8rem">
            <CamposDaFolha
              folha={folha}
              copias={copias}
              primeira={primeira}
              mudar={campos => mudarFolha(atual => ({ ...atual, ...campos }))}
            />
          </GradeDoFormulario>
          <GrupoForm label="Além do número">
            {CAMPOS.map(([campo, rotulo]) => (
              <LinhaDeMarcar
                key={campo}
                checked={preferencias.campos.includes(campo)}
                aoMudar={marcado =>
                  mudar({
                    campos: marcado
                      ? [...preferencias.campos, campo]
                      : preferencias.campos.filter(outro => outro !== campo),
                  })
                }
              >
                {rotulo}
              </LinhaDeMarcar>
            ))}
          </GrupoForm>
          <CampoForm label="Frase no fim">
            <CampoTexto
              value={preferencias.fraseLivre}
              maxLength={80}
              placeholder="Se achar, ligue para…"
              aoMudar={fraseLivre => mudar({ fraseLivre })}
            />
          </CampoForm>
        </div>
        <div className="flex flex-col gap-3">
          {folha && desenhadas[0] && (
            <PreviaDaEtiqueta desenho={desenhadas[0].desenho} folha={folha} larguraPx={LARGURA_DA_PREVIA} />
          )}
          {problema && <NotaDoFormulario tom="atencao">{problema}</NotaDoFormulario>}
          {!problema && semEtiqueta > 0 && (
            <NotaDoFormulario tom="atencao">
              {quantosPorExtenso(semEtiqueta, 'bem fica', 'bens ficam')} sem etiqueta neste formato.
            </NotaDoFormulario>
          )}
        </div>
      </div>
    </Janela>
  )
}
