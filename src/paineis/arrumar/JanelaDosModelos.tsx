/*
 * Offers ready-made panels, each with a small drawing of its layout, and reports which one was
 * chosen and whether it should add to the current panel or replace it. It changes nothing by
 * itself: applying the model and closing the window are left to the caller.
 */
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { cartaoDoCatalogo } from '../quadro/arranjo/blocos'
import { idDoCartao } from '../quadro/arranjo/idDaPeca'
import { colunasDaPeca } from '../quadro/arranjo/larguras'
import { modelosDePainel } from './modelosDePainel'
import type { ModeloDePainel, ModoDoModelo } from './pecas'

interface Props {
  aberto: boolean
  aoFechar: () => void
  aoAplicar: (modelo: ModeloDePainel, modo: ModoDoModelo) => void
}

/**
 * Draws each piece over the same twelve columns as a desktop row, so a width worth 6 columns fills
 * half a line. The span is an inline style because Tailwind can't generate a class from a value
 * known only at run time. A card absent from the catalogue keeps its place, without a title.
 */
const Previa = ({ pecas }: Pick<ModeloDePainel, 'pecas'>) => (
  <div className="grid grid-cols-12 gap-1.5 text-xs text-slate-700">
    {pecas.map(({ id, largura }) => (
      <span
        key={id}
        className="truncate rounded-md bg-slate-100 px-2 py-1.5"
        style={{ gridColumn: `span ${colunasDaPeca(largura, 'computador')}` }}
      >
        {cartaoDoCatalogo(idDoCartao(id))?.titulo}
      </span>
    ))}
  </div>
)

/**
 * Models with no pieces are left out, as they would have neither a drawing nor anything to add.
 */
export const JanelaDosModelos = ({ aberto, aoFechar, aoAplicar }: Props) => (
  <Janela open={aberto} aoFechar={aoFechar} title="Modelos de painel" size="xl">
    <ul className="divide-y divide-slate-200">
      {modelosDePainel
        .filter(({ pecas }) => pecas.length)
        .map(modelo => (
          <li key={modelo.id} className="flex flex-col gap-3 py-4 first:pt-0">
            <div className="flex flex-wrap items-center justify-between gap-3">
              <div className="min-w-0 flex-1 basis-60">
                <h3 className="font-semibold text-slate-900">{modelo.nome}</h3>
                <p className="text-sm text-slate-600">{modelo.paraQuem}</p>
              </div>
              <div className="flex flex-wrap gap-2">
                <Botao variante="secundario" onClick={() => aoAplicar(modelo, 'acrescentar')}>
                  Acrescentar o que falta
                </Botao>
                <Botao onClick={() => aoAplicar(modelo, 'substituir')}>Usar este modelo</Botao>
              </div>
            </div>
            <Previa pecas={modelo.pecas} />
          </li>
        ))}
    </ul>
  </Janela>
)
