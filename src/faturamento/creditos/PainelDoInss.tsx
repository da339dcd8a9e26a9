/*
 * Shows the INSS credits received from the page, with cards by situation, an export button, batch
 * compensation and the list. The chosen card narrows the credits into listados, which then feeds
 * the count, the sum, the CSV, the batch buttons and the rows. A single compensacao object goes to
 * both the batch buttons and the rows, so a selection made in a row is seen by the batch and a
 * running batch disables the row buttons.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Painel } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { baixarCsv } from '@/folha/contas/exportacaoContador'
import { somaDoCampo } from '../emitir/totais'
import { CartoesDosCreditos } from './CartoesDosCreditos'
import { ANOS_DA_PRESCRICAO } from './creditosDeRetencao'
import { csvDosCreditos } from './csvDosCreditos'
import { LinhaDoCredito, TitulosDosCreditos } from './LinhaDoCredito'
import { creditosDoGrupo, type GrupoDeCreditos, resumoDosCreditos } from './resumoDosCreditos'
import { type Compensacao, useCompensacao } from './useCompensacao'
import type { CreditoComFatura } from './useCreditos'

type Creditos = readonly CreditoComFatura[]

/** Só conta o que está à vista: o que um filtro escondeu não se compensa sem querer. */
function CompensarEmLote({ listados, compensacao }: { listados: Creditos; compensacao: Compensacao }) {
  const { marcados, emLote, compensarEmLote } = compensacao
  // Available credits among those listed: with the 'compensado' card chosen there are none, and
  // the buttons disappear.
  const disponiveis = creditosDoGrupo(listados, 'disponivel')
  // marcados may still hold ids of rows a filter has hidden. Crossing it with the visible
  // available ones keeps those out of the batch and of the sum on the button.
  const escolhidos = disponiveis.filter(({ faturaId }) => marcados.ids.has(faturaId))
  // Also true when both lists are empty, a case the next line removes before the label is used.
  const todos = escolhidos.length === disponiveis.length
  if (!disponiveis.length) return null
  return (
    <>
      <Botao
        variante="fantasma"
        disabled={emLote}
        onClick={() => marcados.definir(todos ? [] : disponiveis.map(um => um.faturaId))}
      >
        {todos ? 'Desmarcar todos' : 'Marcar os disponíveis'}
      </Botao>
      <Botao disabled={emLote || !escolhidos.length} onClick={() => compensarEmLote(escolhidos)}>
        Compensar os marcados
        {escolhidos.length > 0 &&
          ` (${escolhidos.length} · ${formatarCentavos(somaDoCampo(escolhidos, 'valorCentavos'))})`}
      </Botao>
    </>
  )
}

interface Props {
  /**
   * Already narrowed by the page to the INSS tab and its client and month filters.
   */
  creditos: Creditos
  /** Um filtro, ou as faturas antigas que não se leram, podem esconder outros. */
  podeHaverOutros: boolean
  /**
   * Used here only in the name of the exported file.
   */
  hoje: Dia
}

export function PainelDoInss({ creditos, podeHaverOutros, hoje }: Props) {
  // Opens on the available credits. An empty string stands for no group, because the cards' null
  // is not among the values this filter holds.
  const [escolha, filtrar] = useFiltrosDaTela<{ grupo: GrupoDeCreditos | '' }>({ grupo: 'disponivel' })
  const grupo = escolha.grupo || null
  const compensacao = useCompensacao()
  // Summed from creditos and not from listados, so the other cards keep their totals when one is
  // chosen.
  const resumo = useMemo(() => resumoDosCreditos(creditos), [creditos])
  const listados = useMemo(() => (grupo ? creditosDoGrupo(creditos, grupo) : creditos), [creditos, grupo])
  // The empty message says 'ainda' only when no credit came in and nothing may be hiding others.
  // If credits did come in, the chosen card is what emptied the list, so the hint suggests tapping
  // it again.
  return (
    <>
      <AntesDaLista titulo="Créditos por situação">
        <CartoesDosCreditos
          resumo={resumo}
          escolhido={grupo}
          aoEscolher={escolhido => filtrar({ grupo: escolhido ?? '' })}
        />
      </AntesDaLista>
      {resumo.vencidoCentavos > 0 && (
        <Aviso gravidade="impede">
          {formatarCentavos(resumo.vencidoCentavos)} prescreveram: passaram {ANOS_DA_PRESCRICAO} anos sem compensação.
        </Aviso>
      )}
      <div className="flex flex-wrap items-center justify-end gap-2">
        <span role="status" className="mr-auto text-sm text-slate-600 tabular-nums">
          {listados.length} crédito(s) · {formatarCentavos(somaDoCampo(listados, 'valorCentavos'))}
        </span>
        <BotaoDeExportar
          disabled={!listados.length}
          exportar={() => baixarCsv(csvDosCreditos(listados), `creditos-retencao-${hoje}.csv`)}
        />
        {compensacao.podeMarcar && <CompensarEmLote listados={listados} compensacao={compensacao} />}
      </div>
      <Painel>
        {listados.length ? (
          <>
            <TitulosDosCreditos />
            <ListaLonga itens={listados} idDe={({ faturaId }) => faturaId} alturaDoItem={45}>
              {credito => <LinhaDoCredito credito={credito} compensacao={compensacao} />}
            </ListaLonga>
          </>
        ) : (
          <Vazio
            titulo={`Nenhum crédito de INSS ${creditos.length || podeHaverOutros ? 'neste recorte' : 'ainda'}`}
            dica={
              creditos.length
                ? 'Toque de novo no cartão escolhido para ver todos.'
                : 'Ele aparece quando uma fatura sai com INSS retido. A retenção se liga no contrato.'
            }
          />
        )}
      </Painel>
    </>
  )
}
