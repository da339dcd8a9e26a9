/*
 * Draws the empty state of the patrimônio: decorative icons, a short explanation and the first
 * steps open to this person. The optional callbacks work as permissions, since a button exists
 * only when its callback was passed. The note about postos follows `temPosto` alone, so it can
 * appear without its button.
 */
import { Camera, Drill, Laptop, Radio } from 'lucide-react'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'

/**
 * The list is fixed and never reordered, which is why the index can serve as the key when the
 * icons are drawn.
 */
const ICONES = [Radio, Camera, Laptop, Drill]

interface Props {
  /**
   * False brings up the note that the bens all stay in the almoxarifado for now.
   */
  temPosto: boolean
  /** Ausentes para quem não cadastra. */
  aoImportar?: () => void
  aoCadastrar?: () => void
  aoIrParaPostos?: () => void
}

/**
 * With no callbacks and `temPosto` true, only the icons and the explanation remain.
 */
export const BoasVindasDoAcervo = ({ temPosto, aoImportar, aoCadastrar, aoIrParaPostos }: Props) => (
  <Painel>
    <div data-vazio className="flex flex-col items-center px-4 py-10 text-center">
      <div aria-hidden className="mb-4 flex gap-2 text-slate-500">
        {ICONES.map((Icone, i) => (
          <span key={i} className="flex size-11 items-center justify-center rounded-full bg-slate-100">
            <Icone size={20} />
          </span>
        ))}
      </div>
      <p className="font-medium text-slate-900">Nenhum bem cadastrado</p>
      <p className="mt-1 max-w-md text-sm text-pretty text-slate-600">
        Rádios, câmeras, notebooks, enceradeiras: cada um com o seu número, e sempre se sabe com quem está.
      </p>
      {aoImportar && (
        <div className="mt-5">
          <Botao onClick={aoImportar}>Importar uma planilha</Botao>
          <p className="mt-1.5 text-xs text-slate-600">A lista que a empresa já tem, em Excel ou CSV.</p>
        </div>
      )}
      {aoCadastrar && (
        <Botao variante="secundario" className="mt-3" onClick={aoCadastrar}>
          Cadastrar o primeiro
        </Botao>
      )}
      {!temPosto && (
        <p className="mt-5 text-sm text-slate-600">
          Ainda não há postos: sem eles, os bens ficam todos no almoxarifado.{' '}
          {aoIrParaPostos && (
            <button type="button" className="font-medium text-marca-700 hover:underline" onClick={aoIrParaPostos}>
              Cadastrar os postos
            </button>
          )}
        </p>
      )}
    </div>
  </Painel>
)
