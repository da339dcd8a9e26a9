/*
 * Draws the manual entries as rows, each with its history, its amount and the actions it still
 * allows. A row works out from the entry, the month on screen and the closed months whether it can
 * be cancelled, ended or moved to the person's present company. Moving is saved from the row
 * itself, while cancelling and ending go up to the list, which opens the one dialog that handles
 * both. The same list serves the person's window and the month's tab.
 */
import { useState } from 'react'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { passarLancamento } from '../gravarLancamentos'
import { deixadosEmOutraEmpresa } from '../lancamentosDoMes'
import { naturezaDe, type QuantiaLancada, rotuloDoLancamento, textoDaQuantia, textoDaRepeticao } from '../textos'
import type { LancamentoDaPrevia } from '../tipos'
import { useGravacaoDoLancamento } from '../useGravacaoDoLancamento'
import type { MesDeLancar } from '../useMesDeLancar'
import { type Desfazer, JanelaDeDesfazer } from './JanelaDeDesfazer'

/**
 * Sign and colour by the side of the sheet the entry falls on. A nature with no side falls back to
 * 'nenhum', which shows the quantity in grey with no sign.
 */
const SINAIS = { provento: ['+', 'text-emerald-700'], desconto: ['−', 'text-red-700'], nenhum: ['', 'text-slate-700'] }

function Quantia({ lancamento, riscada }: { lancamento: QuantiaLancada; riscada: boolean }) {
  const [sinal, cor] = SINAIS[naturezaDe(lancamento).lado ?? 'nenhum']
  return (
    <span className={juntarClasses('font-semibold whitespace-nowrap tabular-nums', riscada ? 'line-through' : cor)}>
      {sinal}
      {textoDaQuantia(lancamento)}
    </span>
  )
}

/**
 * Parts that do not apply come out as false, undefined or an empty string, and filter(Boolean)
 * drops them before the join, so no separator is left hanging between missing pieces.
 */
const historia = (l: LancamentoDaPrevia) =>
  [
    l.descricao,
    l.rubrica?.referencia,
    `lançado por ${l.criadoPor} em ${diaBr(l.criadoEm)}`,
    l.situacao === 'cancelado' && `cancelado por ${l.canceladoPor}: ${l.motivoCancelamento}`,
    l.encerradoAPartirDe &&
      `encerrado a partir de ${mesBr(l.encerradoAPartirDe)} por ${l.encerradoPor}: ${l.motivoEncerramento}`,
  ]
    .filter(Boolean)
    .join(' · ')

interface PropsDaLinha {
  lancamento: LancamentoDaPrevia
  mes: MesDeLancar
  aoDesfazer: (desfazer: Desfazer) => void
}

function Linha({ lancamento, mes: { contexto, folha, podeLancar }, aoDesfazer }: PropsDaLinha) {
  const { gravando, lancar } = useGravacaoDoLancamento()
  const { competencia, empresaId, funcionarioId, funcionarioNome, referencia, recorrente, ate } = lancamento
  const naTela = contexto.competencia
  const ativo = lancamento.situacao === 'ativo'
  // The month is a parameter because the two actions depend on different ones: cancelling undoes
  // the entry from its first month, ending only from the month on screen. For one repeating since
  // 2026-01, with January closed and March open on screen, "Encerrar" appears and "Cancelar" does
  // not.
  const mexeEm = (mes: string) => podeLancar && ativo && !contexto.mesFechado(mes, empresaId, funcionarioId)
  // Months are 'YYYY-MM' text, so comparing strings compares dates. The last month still counts:
  // with ate at 2026-06 the row is live in June and struck through from July. Without ate it has
  // not stopped.
  const jaParou = !!ate && ate < naTela
  const ficha = folha.quadro.get(funcionarioId)
  // Without the person's record there is no present company to compare with, so the row shows
  // neither the warning nor the button to move it.
  const deixado = !!ficha && deixadosEmOutraEmpresa([lancamento], naTela, folha.empresaDe(ficha)).length > 0
  return (
    <article
      aria-label={`${funcionarioNome}: ${rotuloDoLancamento(lancamento)}`}
      className={juntarClasses(
        'flex flex-wrap items-center justify-end gap-x-3 gap-y-1 border-b border-slate-200 py-2.5 text-sm',
        ativo && !jaParou ? 'text-slate-900' : 'text-slate-500',
      )}
    >
      <div className="min-w-0 grow basis-64">
        <p>
          <span className="font-medium">{funcionarioNome || 'Colaborador'}</span> · {rotuloDoLancamento(lancamento)}
          {referencia && ` · ref. ${mesBr(referencia)}`}{' '}
          {recorrente && <Selo tom={ativo && !jaParou ? 'info' : 'neutro'}>{textoDaRepeticao(lancamento)}</Selo>}{' '}
          {deixado && <Selo tom="atencao">fora da conta: a pessoa mudou de empresa</Selo>}
        </p>
        <p className="mt-0.5 text-xs break-words text-slate-600">{historia(lancamento)}</p>
      </div>
      {deixado && podeLancar && (
        <Botao
          variante="fantasma"
          disabled={gravando}
          onClick={() =>
            lancar(() => passarLancamento(lancamento.id, naTela), 'O lançamento passou para a empresa atual.')
          }
        >
          Passar para a empresa atual
        </Botao>
      )}
      {recorrente && !jaParou && naTela > competencia && mexeEm(naTela) && (
        <Botao variante="fantasma" onClick={() => aoDesfazer({ lancamento, encerrarEm: naTela })}>
          Encerrar a partir de…
        </Botao>
      )}
      {mexeEm(competencia) && (
        <Botao variante="fantasma" onClick={() => aoDesfazer({ lancamento })}>
          Cancelar
        </Botao>
      )}
      <div className="min-w-24 text-right">
        <Quantia lancamento={lancamento} riscada={!ativo || jaParou} />
      </div>
    </article>
  )
}

export function ListaDeLancamentos({ itens, mes }: { itens: readonly LancamentoDaPrevia[]; mes: MesDeLancar }) {
  // The dialog's state lives here and not in the row. What a row sends up decides the action: the
  // entry alone means cancel, and with encerrarEm it means end from that month.
  const [desfazer, setDesfazer] = useState<Desfazer | null>(null)
  return (
    <>
      <ListaLonga itens={itens} idDe={({ id }) => id} alturaDoItem={60}>
        {lancamento => <Linha lancamento={lancamento} mes={mes} aoDesfazer={setDesfazer} />}
      </ListaLonga>
      {desfazer && <JanelaDeDesfazer {...desfazer} aoFechar={() => setDesfazer(null)} />}
    </>
  )
}
