/*
 * Shows the order models of a company in a window with search, and swaps that window for the
 * editor while one model is being edited. The stored collection holds changes, from which two
 * lists are derived on each render: the models in use and the switched-off ones. Choosing a row or
 * asking for a new model fills `editando`, and closing the editor empties it, which brings the
 * list back. Reactivating writes straight from the list, and the model changes lists when the
 * reading brings the new record.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { type ModeloDeOrdem, modelosDeOrdem, modelosDesativados } from '../../plano/modelosDeOrdem'
import { NATUREZAS } from '../../plano/modelosProntos'
import { EditorDoModelo } from './EditorDoModelo'
import { foiEditado, modeloNovo, reativarModelo } from './gravarModelo'

export function JanelaDosModelos({ aoFechar }: { aoFechar: () => void }) {
  const leitura = useCollection('ordens_servico_modelos')
  // These are the stored changes, not whole models: a system model nobody touched has no record
  // here, yet still appears in the list.
  const mudancas = leitura.data
  const [busca, setBusca] = useState('')
  // Null means the list is showing. A new model is held here too, before anything is stored for
  // it.
  const [editando, setEditando] = useState<ModeloDeOrdem | null>(null)
  const { gravar, gravando } = useGravacao()
  // Both lists go through the same search by name, so one search text filters active and
  // switched-off models alike. `map` returns a plain array, and the cast restores the pair in the
  // order it was built.
  const [achados, desativados] = [modelosDeOrdem(mudancas), modelosDesativados(mudancas)].map(modelos =>
    buscarEOrdenar(modelos, busca, ({ nome }) => nome, { manterOrdemSemBusca: true }),
  ) as [ModeloDeOrdem[], ModeloDeOrdem[]]
  // Undefined is a normal answer, for an untouched system model or a new one, and `foiEditado`
  // turns it into false.
  const mudancaDe = (id: string) => mudancas.find(mudanca => mudanca.id === id)

  // This return has to stay below the hooks, since React needs them called in the same order on
  // each render. The component stays mounted while the editor is open, so the search text is still
  // there when it closes.
  if (editando)
    return (
      <EditorDoModelo
        modelo={editando}
        editado={foiEditado(mudancaDe(editando.id))}
        aoFechar={() => setEditando(null)}
      />
    )
  // The empty message needs both lists to be empty: a search that matches just a switched-off
  // model still shows the lower section without it. `gravando` is shared by the whole window, so
  // one write in progress disables all the reactivate buttons, not just the one clicked.
  return (
    <Janela open size="lg" title="Modelos de ordem de serviço" aoFechar={aoFechar}>
      <div className="flex flex-col gap-3">
        <div data-sem-aviso className="flex flex-wrap gap-2">
          <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar modelo" />
          <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEditando(modeloNovo())}>
            Novo modelo
          </Botao>
        </div>
        <AguardarLeitura leitura={estadoDasLeituras(leitura)} oQue="os modelos">
          {!achados.length && !desativados.length && (
            <MensagemVazia message="Nenhum modelo com esse nome." aoLimpar={() => setBusca('')} />
          )}
          <ul className="divide-y divide-slate-100">
            {achados.map(modelo => {
              const { id, nome, natureza, checklist, sla, proprio } = modelo
              // The seal tests `proprio` before this value, because a company's own model also has
              // stored text and would otherwise be labelled as an edited system model.
              const editado = foiEditado(mudancaDe(id))
              return (
                <li key={id}>
                  <button
                    type="button"
                    onClick={() => setEditando(modelo)}
                    className="alvo flex w-full items-center justify-between gap-3 rounded-md px-2 py-2 text-left hover:bg-slate-50"
                  >
                    <span className="min-w-0">
                      <span className="block text-sm font-medium text-slate-900">{nome}</span>
                      <span className="block text-xs text-slate-600">
                        {NATUREZAS[natureza]} · {checklist.length} itens de conferência · {sla.solucaoHoras} h
                      </span>
                    </span>
                    <Selo tom={proprio ? 'info' : editado ? 'aCaminho' : 'neutro'}>
                      {proprio ? 'Da empresa' : editado ? 'Editado' : 'Padrão'}
                    </Selo>
                  </button>
                </li>
              )
            })}
          </ul>
          {desativados.length > 0 && (
            <section aria-label="Modelos desativados" className="border-t border-slate-200 pt-3 text-sm">
              <h3 className="font-semibold text-slate-900">Desativados</h3>
              <ul className="divide-y divide-slate-100">
                {desativados.map(modelo => (
                  <li key={modelo.id} className="flex items-center justify-between gap-3 px-2 py-2">
                    <span className="min-w-0 text-slate-700">{modelo.nome}</span>
                    <Botao
                      variante="secundario"
                      aria-label={`Reativar ${modelo.nome}`}
                      disabled={gravando}
                      onClick={() => void gravar(() => reativarModelo(modelo), 'reativar o modelo')}
                    >
                      Reativar
                    </Botao>
                  </li>
                ))}
              </ul>
            </section>
          )}
        </AguardarLeitura>
      </div>
    </Janela>
  )
}
