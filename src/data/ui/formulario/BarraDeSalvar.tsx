import { Botao } from '../pagina/Botao'

interface Props {
  rotulo: string
  mudou: boolean
  salvando: boolean
  podeGravar: boolean
  /** Quando a tela mostra um padrão que ainda não está gravado. */
  salvaSemMudanca?: boolean
  aoSalvar: () => void
  aoDescartar: () => void
}

/** Fica à vista no pé da tela enquanto o cartão for mais alto que ela. */
export const BarraDeSalvar = ({
  rotulo,
  mudou,
  salvando,
  podeGravar,
  salvaSemMudanca,
  aoSalvar,
  aoDescartar,
}: Props) => (
  <div className="sticky bottom-0 z-10 -mx-4 -mb-4 flex flex-wrap items-center justify-end gap-2 rounded-b-lg border-t border-slate-200 bg-white px-4 py-3 sm:-mx-5 sm:-mb-5 sm:px-5">
    <span role="status" className="mr-auto text-sm text-amber-800">
      {mudou && 'Alterações não salvas.'}
    </span>
    {mudou && (
      <Botao variante="fantasma" disabled={salvando} onClick={aoDescartar}>
        Descartar
      </Botao>
    )}
    <Botao disabled={!(mudou || salvaSemMudanca) || salvando || !podeGravar} onClick={aoSalvar}>
      {salvando ? 'Salvando…' : rotulo}
    </Botao>
  </div>
)
