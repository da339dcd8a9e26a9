/*
 * Lets a worker send an out-of-pocket expense and follow what became of it. The form and the list
 * sit side by side and share nothing but the signed-in user: the list reads its own records from
 * the database. A pending expense can be cancelled from its row after a confirmation.
 */
import { onde } from '@nuvem/cliente/banco'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { cancelarDespesaCampo, respostaDoFinanceiro, tipoDaDespesaCampo } from './despesaCampo'
import { FormularioDoGasto } from './FormularioDoGasto'
import type { DespesaDeCampo } from './tipos'

/**
 * Counted back from the first of the current month, not from today: on 2026-06-10 the list starts
 * at 2025-12-03. The query bound therefore stays the same all month.
 */
const DIAS_NA_LISTA = 180
/**
 * Typed as a full record, so adding a situation without a tone fails to compile.
 */
const TONS: Record<DespesaDeCampo['situacao'], Tom> = {
  pendente: 'atencao',
  aprovada: 'ok',
  recusada: 'grave',
  cancelada: 'neutro',
}

/**
 * Shows one expense with its status. A cancelled reimbursement overrides the tone of the
 * situation, so an approved expense whose refund was cancelled shows as 'grave', not 'ok'. The
 * cancel button exists only while the expense is pending.
 */
function GastoEnviado({ gasto }: { gasto: DespesaDeCampo }) {
  const notify = useToast()
  const valor = formatarCentavos(gasto.valorCentavos)

  async function cancelar() {
    const pergunta = { titulo: `Cancelar a despesa de ${valor}?`, confirmar: 'Cancelar a despesa', cancelar: 'Voltar' }
    // Backing out of the question ends here, before anything is written.
    if (!(await pedirConfirmacao({ ...pergunta, mensagem: 'Ela sai da fila do financeiro e não é reembolsada.' })))
      return
    const gravacao = updateItem('despesas_campo', gasto.id, cancelarDespesaCampo(agoraEmISO()))
    const { rejeitado } = await gravarComPendencia(gravacao, undefined, `cancelamento de ${valor}`)
    // The button reflects the last data read, so a decision may have been made in the meantime; a
    // rejected write is reported to the user instead of passing for a cancellation.
    if (rejeitado) notify('Não consegui cancelar — o financeiro pode já ter decidido.', 'error')
  }

  return (
    <li className="flex flex-col gap-1 py-3 text-sm">
      <p className="flex justify-between gap-3 font-medium text-slate-900">
        {tipoDaDespesaCampo(gasto.tipo).rotulo}
        <span className="shrink-0 tabular-nums">{valor}</span>
      </p>
      <p className="break-words text-slate-600">
        {[diaBr(gasto.data), gasto.postoNome, gasto.descricao].filter(Boolean).join(' · ')}
      </p>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <Selo tom={gasto.reembolsoCancelado ? 'grave' : TONS[gasto.situacao]}>{respostaDoFinanceiro(gasto)}</Selo>
        {gasto.situacao === 'pendente' && (
          <Botao variante="escritorio" onClick={cancelar}>
            Cancelar
          </Botao>
        )}
      </div>
      {gasto.motivoRecusa && <p className="break-words text-red-800">Motivo: {gasto.motivoRecusa}</p>}
    </li>
  )
}

function MeusGastos({ uid }: { uid: string }) {
  // The window goes by the day of the expense, `data`, so an old receipt sent today can fall
  // outside the list.
  const { data, carregando, erro } = useCollection(
    'despesas_campo',
    onde('porUid', '==', uid),
    onde('data', '>=', somarDias(`${hoje().slice(0, 7)}-01`, -DIAS_NA_LISTA)),
  )
  // The error is tested before loading and emptiness, so a failed read is not presented as
  // "nothing sent yet". Rows are ordered by `em`, newest first, and `toSorted` works on a copy,
  // leaving the array from the hook untouched.
  return (
    <Cartao>
      <CartaoTitulo>Minhas despesas dos últimos meses</CartaoTitulo>
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as despesas')} />
      ) : carregando ? (
        <Esqueleto />
      ) : data.length === 0 ? (
        <MensagemVazia message="O que você enviar aparece aqui, com a resposta do financeiro." />
      ) : (
        <ul className="divide-y divide-slate-200">
          {data
            .toSorted((a, b) => b.em.localeCompare(a.em))
            .map(gasto => (
              <GastoEnviado key={gasto.id} gasto={gasto} />
            ))}
        </ul>
      )}
    </Cartao>
  )
}

export function DespesaCampoPage() {
  // Until there is an `ator` only the title is drawn, since both the form and the list need its
  // uid.
  const { ator } = useAuth()
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Despesa de campo"
        subtitulo="Gastou do próprio bolso a serviço? Mande o comprovante para ser reembolsado. Funciona sem sinal."
      />
      {ator && (
        <div className="grid max-w-5xl grid-cols-1 items-start gap-4 lg:grid-cols-2">
          <FormularioDoGasto ator={ator} />
          <MeusGastos uid={ator.uid} />
        </div>
      )}
    </Pagina>
  )
}
