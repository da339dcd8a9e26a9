/*
 * Draws one card per account with how fresh its statement is and where its reconciliation stands.
 * The cards work from the same extratos and sessoes held by tela: freshness gives the badge, the
 * first statement kept for the account gives the text, and an open queue takes priority over that
 * statement in the progress area. Entering the queue's session goes through tela.entrar, while
 * reading from the bank is left to the parent through aoLerDoBanco.
 */
import { Landmark } from 'lucide-react'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ContaFinanceira } from '../../contas/tipos'
import type { ExtratoImportado } from '../tipos'
import { AndamentoDoExtrato } from './AndamentoDoExtrato'
import { andamentoDaFila, filaAbertaDaConta } from './andamento'
import { agenciaEConta } from './contaDoExtrato'
import { contaComExtrato, extratosAtrasados, frescorDoExtrato } from './frescorDoExtrato'
import type { Conciliacao } from './useConciliacao'
import type { ExtratosGuardados } from './useExtratosGuardados'

/**
 * Freshness level to badge tone; as const keeps the literal values instead of widening them to
 * string.
 */
const TONS = { 'em-dia': 'ok', atencao: 'atencao', atrasado: 'grave' } as const

const textoDoUltimo = (ultimo?: ExtratoImportado) =>
  ultimo
    ? `Último extrato: ${dataHoraBrAs(ultimo.importadoEm)}${ultimo.importadoPor ? ` por ${ultimo.importadoPor}` : ''} · ${pluralizar(ultimo.transacoes, 'lançamento', 'lançamentos')}`
    : 'Nenhum extrato guardado no histórico.'

interface Props extends ExtratosGuardados {
  contas: readonly ContaFinanceira[]
  tela: Conciliacao
  aoLerDoBanco: (conta: ContaFinanceira) => void
}

export function AndamentoPorConta({
  contas,
  tela: { extratos, sessoes, entrar, lerOsAntigos, erro },
  celulaDe,
  aoLerDoBanco,
}: Props) {
  // The header count and the cards must be given this same calendar, or the number of late
  // accounts could disagree with the badges.
  const calendario = { feriadosExtras: useParametrosDP().config.feriadosExtras }
  const atrasadas = extratosAtrasados(contas, hoje(), calendario, extratos).length

  // A plain function run by map, not a component: hooks can't be called here, since the number of
  // accounts may change between renders.
  function cartao(conta: ContaFinanceira) {
    const { id, apelido } = conta
    const { nivel, texto, resumo } = frescorDoExtrato(conta, hoje(), calendario, extratos)
    // Takes the first match, so extratos has to arrive newest first for this to be the latest;
    // excluded statements are passed over. When none is found but older ones may exist, the card
    // leaves the line blank rather than claiming there is none.
    const ultimo = extratos.find(({ contaId, excluido }) => contaId === id && !excluido)
    // A ligação com o banco confere a conta sem arquivo: o último dela pode estar no que ainda não se leu.
    const podeSerAntigo = !ultimo && (erro || (lerOsAntigos && conta.conciliadoAte))
    // An open queue replaces the cell of the last statement. It is drawn without aoAbrir, so from
    // here the session can be entered but not resumed from the stored file.
    const fila = filaAbertaDaConta(id, sessoes)
    return (
      <li key={id} aria-label={apelido} className="cartao flex min-w-0 flex-col gap-2">
        <p className="flex flex-wrap items-baseline gap-x-2 text-sm font-semibold text-slate-900">
          {apelido}
          <span className="text-xs font-normal text-slate-600">
            {[nomeDoBanco(conta.banco ?? ''), agenciaEConta(conta.agencia, conta.conta)].filter(Boolean).join(' · ')}
          </span>
        </p>
        <p title={texto}>
          <Selo tom={contaComExtrato(conta) ? TONS[nivel] : 'neutro'}>{resumo}</Selo>
        </p>
        <p className="mb-auto text-xs text-slate-600">{!podeSerAntigo && textoDoUltimo(ultimo)}</p>
        {fila ? (
          <>
            <p className="text-xs font-medium text-slate-900">Conciliação em aberto</p>
            <AndamentoDoExtrato andamento={andamentoDaFila(fila)} conta={apelido} aoEntrar={entrar} />
          </>
        ) : (
          ultimo && <AndamentoDoExtrato {...celulaDe(ultimo)} />
        )}
        {conta.origemDados === 'api' && (
          <Botao
            variante="escritorio"
            className="self-start"
            icone={<Landmark aria-hidden size={14} />}
            onClick={() => aoLerDoBanco(conta)}
          >
            Conciliar o que o banco enviou
          </Botao>
        )}
      </li>
    )
  }

  return (
    <section className="flex flex-col gap-2">
      <h3 className="text-sm font-semibold text-slate-900">
        Andamento por conta
        {atrasadas > 0 && <span className="font-normal text-slate-600"> · {atrasadas} com extrato atrasado</span>}
      </h3>
      <ul className="grid gap-3 md:grid-cols-2 xl:grid-cols-3">{contas.map(cartao)}</ul>
    </section>
  )
}
