/*
 * Lists the fields that can be put in a template's text and hands the key of the clicked one to
 * the parent. On each render the list is built from the template's target and questions, narrowed
 * by the search, then split into sections by group. The search text is the only state held here;
 * changing the document is left to the two callbacks.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { ModeloDeDocumento } from '../modelo'
import { camposDoPainel } from './camposDoPainel'

interface Props {
  modelo: ModeloDeDocumento
  /** Põe o campo onde está o cursor da folha. */
  inserir: (chave: string) => void
  /**
   * Takes no arguments: the parent decides what the new question looks like and where it is
   * edited.
   */
  criarPergunta: () => void
}

export function PainelDeCampos({ modelo, inserir, criarPergunta }: Props) {
  const [busca, setBusca] = useState('')
  // Matches on the label, with the group name as extra text, so typing a group's name can find its
  // fields. With no search the order of camposDoPainel holds, questions first, and the sections
  // follow that order.
  const achados = buscarEOrdenar(camposDoPainel(modelo.alvo, modelo.campos), busca, ({ rotulo }) => rotulo, {
    extraDe: ({ grupo }) => grupo,
    manterOrdemSemBusca: true,
  })
  return (
    <div className="flex flex-col gap-3">
      <p className="text-xs text-slate-600">
        Clique para pôr no texto, onde está o cursor. No teclado, digite / no texto.
      </p>
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar campo" />
      {[...agruparPor(achados, ({ grupo }) => grupo)].map(([grupo, campos]) => (
        <section key={grupo}>
          <h4 className="mb-1 text-xs font-semibold text-slate-500">{grupo}</h4>
          <ul>
            {campos.map(({ chave, rotulo, exemplo }) => (
              <li key={chave}>
                <button
                  type="button"
                  // O cursor continua no texto.
                  onMouseDown={evento => evento.preventDefault()}
                  onClick={() => inserir(chave)}
                  className="alvo-baixo flex w-full items-baseline gap-3 rounded-md px-2 py-1 text-left text-sm hover:bg-marca-50"
                >
                  <span className="shrink-0 text-slate-800">{rotulo}</span>
                  {exemplo && (
                    <span title={exemplo} className="ml-auto min-w-0 truncate text-xs text-slate-500">
                      {exemplo}
                    </span>
                  )}
                </button>
              </li>
            ))}
          </ul>
        </section>
      ))}
      {achados.length === 0 && <MensagemVazia message={`Nenhum campo com "${busca}".`} aoLimpar={() => setBusca('')} />}
      <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={criarPergunta}>
        Perguntar um dado novo
      </Botao>
    </div>
  )
}
