/*
 * Shows one person's month in two blocks: the entries typed by hand, and a panel for changing what
 * counts on a given day. useMesDeLancar turns the preview into the month object that the list and
 * the new-entry dialog both receive, so they work on the same sheet and permission. Whether the
 * month is closed is asked once, for this person in this company, and the answer governs both the
 * button and the day panel.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { podeLancarSituacao } from '@/ponto/frequencia/acessoDaFrequencia'
import { useAuth } from '@/sessao/contexto'
import { lugarDaPessoa, type PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { apurarParaAFolha } from '../../calculo/trabalhoDoMes'
import type { Previa } from '../../previa/tipos'
import { PainelDoDiaDaPessoa } from '../dia/PainelDoDiaDaPessoa'
import { lancamentosNaLista } from '../lancamentosDoMes'
import { useMesDeLancar } from '../useMesDeLancar'
import { JanelaDeLancar } from './JanelaDeLancar'
import { ListaDeLancamentos } from './ListaDeLancamentos'

export function LancamentosDaPessoa({ previa, pessoa }: { previa: Previa; pessoa: PessoaDaPrevia }) {
  const { ator } = useAuth()
  const mes = useMesDeLancar(previa)
  const [lancando, setLancando] = useState(false)
  const { folha, contexto } = mes
  const { func, empresaId } = pessoa
  // Someone with no entries is absent from the map; the empty list then leads to the sentence
  // shown in place of the rows.
  const itens = lancamentosNaLista(folha.lancamentos.get(func.id) ?? [], folha.competencia)
  const fechado = contexto.mesFechado(folha.competencia, empresaId, func.id)

  // The key ties the day panel to the person: for another id React mounts a new panel, so state
  // kept inside it does not carry over from one person to the next.
  return (
    <>
      <BlocoDaJanela titulo="Lançamentos do mês">
        {itens.length ? (
          <ListaDeLancamentos itens={itens} mes={mes} />
        ) : (
          <p className="text-sm text-slate-600">Nada lançado à mão para esta pessoa.</p>
        )}
        {mes.podeLancar && !fechado && (
          <Botao variante="secundario" className="mt-3" icone={<Plus size={16} />} onClick={() => setLancando(true)}>
            Novo lançamento
          </Botao>
        )}
      </BlocoDaJanela>
      <PainelDoDiaDaPessoa
        key={func.id}
        competencia={folha.competencia}
        pessoa={func}
        dias={apurarParaAFolha(folha, func, lugarDaPessoa(folha, func).posto).frequencia.freq.dias}
        mesFechado={fechado}
        pode={situacao => !!ator && podeLancarSituacao(ator, situacao)}
      />
      {lancando && <JanelaDeLancar mes={mes} pessoaId={func.id} aoFechar={() => setLancando(false)} />}
    </>
  )
}
