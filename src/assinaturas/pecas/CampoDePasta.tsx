/*
 * Text field for an optional folder path, with up to eight suggestions to click under it. The
 * suggestions join the folders of the documents, those saved in their own collection and the
 * caller's extras, all normalized and then searched with what is typed. The value belongs to the
 * parent: typing and clicking both go out through aoMudar, and typed text leaves as it is, not
 * normalized.
 */
import { Folder } from 'lucide-react'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { LIMITE_DO_NOME_DA_PASTA, normalizarPasta } from '../organizar/pastas'
import { useDocumentos } from '../useDocumentos'

interface Props {
  valor: string
  aoMudar: (pasta: string) => void
  /** Outras pastas a sugerir, como as dos modelos. */
  extras?: readonly string[]
}

const SUGESTOES = 8
/**
 * Four names at the limit need three slashes between them, so the longest path of four levels
 * still fits.
 */
const MAXIMO = 4 * LIMITE_DO_NOME_DA_PASTA + 4
/**
 * Kept outside the component so that the default is the same array on each render; a literal in
 * the parameter would make the memo below run again every time.
 */
const NENHUMA: readonly string[] = []

export function CampoDePasta({ valor, aoMudar, extras = NENHUMA }: Props) {
  const { data: documentos } = useDocumentos()
  const { data: criadas } = useCollection('assinaturas_pastas')
  const conhecidas = useMemo(() => {
    const caminhos = [...documentos.map(({ pasta }) => pasta), ...criadas.map(({ caminho }) => caminho), ...extras]
    // Two spellings of one folder can become equal only after normalizing, which is why a second
    // Set follows in the suggestions.
    return [...new Set(caminhos)].map(normalizarPasta).filter(caminho => !!caminho) as string[]
  }, [documentos, criadas, extras])
  const sugestoes = useMemo(
    () => buscarEOrdenar([...new Set(conhecidas)], valor, caminho => caminho, {}, SUGESTOES),
    [conhecidas, valor],
  )
  // Only null counts as a refusal; an empty result shows no error.
  const naoServe = normalizarPasta(valor) === null

  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <CampoForm
        label={
          <>
            Pasta <span className="font-normal text-slate-600">(opcional — use / para subpasta)</span>
          </>
        }
        error={naoServe && 'Pasta com nível demais (até 4) ou nome grande demais.'}
      >
        <CampoTexto
          maxLength={MAXIMO}
          placeholder="Ex.: Contratos/2026 ou Termos/EPI"
          value={valor}
          aoMudar={aoMudar}
        />
      </CampoForm>
      {sugestoes.some(caminho => caminho !== valor) && (
        <ul aria-label="Pastas que já existem" className="flex flex-wrap gap-1.5">
          {sugestoes.map(caminho => (
            <li key={caminho} className="max-w-full">
              <button
                type="button"
                onClick={() => aoMudar(caminho)}
                className="alvo-baixo inline-flex max-w-full items-center gap-1 rounded-full border border-slate-300 bg-white px-2.5 text-xs text-slate-700 hover:bg-slate-50"
              >
                <Folder aria-hidden size={13} className="shrink-0 text-slate-500" />
                <span className="truncate">{caminho}</span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
