/*
 * Lists the month's manual entries for the company on the sheet, with a search box, and opens the
 * dialogs for a single entry or for a batch. The entries go through two steps: lancamentosNaLista
 * takes them with the month and company, then the search narrows the result. The list and both
 * dialogs receive the same month object from useMesDeLancar.
 */
import { ListPlus, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { Previa } from '../../previa/tipos'
import { lancamentosNaLista } from '../lancamentosDoMes'
import { JanelaDoLote } from '../lote/JanelaDoLote'
import { rotuloDoLancamento } from '../textos'
import { useMesDeLancar } from '../useMesDeLancar'
import { JanelaDeLancar } from './JanelaDeLancar'
import { ListaDeLancamentos } from './ListaDeLancamentos'

export function LancamentosDoMes({ previa }: { previa: Previa }) {
  const mes = useMesDeLancar(previa)
  const { competencia, existentes, mesFechado } = mes.contexto
  const { empresaId } = mes.folha
  // A single state serves both dialogs, so they cannot be open together; null means neither is.
  const [janela, setJanela] = useState<'um' | 'lote' | null>(null)
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' }, 'lancamentos')
  // Typing in the search box redraws the component without touching these three values, so the
  // list is not rebuilt at each key while existentes stays the same array.
  const todos = useMemo(
    () => lancamentosNaLista(existentes, competencia, empresaId),
    [existentes, competencia, empresaId],
  )
  // The search looks at the person's name, the entry's label and its reason, the same three things
  // the placeholder promises.
  const itens = busca
    ? todos.filter(l => textoCasa(busca, l.funcionarioNome, rotuloDoLancamento(l), l.descricao))
    : todos
  // One person with an open sheet is enough to keep the buttons. On an empty list some() gives
  // false, which hides them too; the closed-sheet notice therefore also asks for at least one
  // person, or it would call closed a month that merely has nobody in it.
  const aberto = mes.pessoas.some(pessoa => !mesFechado(competencia, pessoa.empresaId, pessoa.id))
  const fechar = () => setJanela(null)

  return (
    <section aria-label="Lançamentos do mês" className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <CaixaDeBusca
          valor={busca}
          aoMudar={texto => filtrar({ busca: texto })}
          placeholder="Pessoa, tipo ou motivo"
          className="grow basis-56"
        />
        {mes.podeLancar && aberto && (
          <>
            <Botao variante="secundario" icone={<ListPlus size={16} />} onClick={() => setJanela('lote')}>
              Lançar em lote
            </Botao>
            <Botao icone={<Plus size={16} />} onClick={() => setJanela('um')}>
              Novo lançamento
            </Botao>
          </>
        )}
      </div>
      {!aberto && mes.pessoas.length > 0 && (
        <Aviso gravidade="info">
          A folha de {mesBr(competencia)} está fechada: o que faltou se lança na seguinte, como diferença de mês
          anterior.
        </Aviso>
      )}
      {itens.length ? (
        <div className="overflow-hidden rounded-lg border border-slate-200 bg-white px-4">
          <div className="-mb-px">
            <ListaDeLancamentos itens={itens} mes={mes} />
          </div>
        </div>
      ) : (
        <Vazio
          aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
          titulo={busca ? 'Nenhum lançamento com essa busca' : `Nenhum lançamento em ${mesBr(competencia)}`}
          dica="Aqui entra o que o ponto e o contrato não sabem: horas feitas fora do relógio, prêmios, reembolsos e descontos."
        />
      )}
      {janela === 'um' && <JanelaDeLancar mes={mes} aoFechar={fechar} />}
      {janela === 'lote' && <JanelaDoLote mes={mes} aoFechar={fechar} />}
    </section>
  )
}
