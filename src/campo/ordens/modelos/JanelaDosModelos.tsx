import { Plus } from 'lucide-react'
import { useState } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { Selo } from '@/data/ui/avisos/Selo'
import { Janela } from '@/data/ui/janelas/Janela'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { type ModeloDeOrdem, modelosDeOrdem } from '../../plano/modelosDeOrdem'
import { NATUREZAS } from '../../plano/modelosProntos'
import { EditorDoModelo } from './EditorDoModelo'
import { foiEditado, modeloNovo } from './gravarModelo'

export function JanelaDosModelos({ aoFechar }: { aoFechar: () => void }) {
  const leitura = useCollection('ordens_servico_modelos')
  const mudancas = leitura.data
  const [busca, setBusca] = useState('')
  const [editando, setEditando] = useState<ModeloDeOrdem | null>(null)
  const achados = buscarEOrdenar(modelosDeOrdem(mudancas), busca, ({ nome }) => nome, { manterOrdemSemBusca: true })
  const mudancaDe = (id: string) => mudancas.find(mudanca => mudanca.id === id)

  if (editando)
    return (
      <EditorDoModelo
        modelo={editando}
        editado={foiEditado(mudancaDe(editando.id))}
        aoFechar={() => setEditando(null)}
      />
    )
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
          {!achados.length && <MensagemVazia message="Nenhum modelo com esse nome." aoLimpar={() => setBusca('')} />}
          <ul className="divide-y divide-slate-100">
            {achados.map(modelo => {
              const { id, nome, natureza, checklist, sla, proprio } = modelo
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
        </AguardarLeitura>
      </div>
    </Janela>
  )
}
