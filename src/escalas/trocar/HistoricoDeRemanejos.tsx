/*
 * Lists the remanejos that touch a chosen period and lets those with permission bring a person
 * back before the planned end. Whether a row is still in force is worked out from its stored state
 * and today's date, and that also decides if it gets the button. The button asks for a reason,
 * reads the related shifts once, ends the remanejo and words the outcome.
 */
import { onde } from '@nuvem/cliente/banco'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { primeiroNome } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { type PedidoDeTexto, pedirTexto } from '@/data/ui/janelas/perguntas'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { classeDoErro } from '@/sessao/erros/classes'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { veOndeTodosTrabalham } from '../jornada/semPosto'
import type { Remanejo } from '../tipos'
import { mensagemSemPonto } from './falhas'
import { encerrarRemanejo, REMANEJOS } from './gravarRemanejo'
import { LinhaDoHistorico, ListaDoHistorico, usePeriodoDoHistorico } from './ListaDoHistorico'
import { papelDosRemanejos } from './papeis'
import { ESTADOS_DO_REMANEJO, MINIMO_DO_MOTIVO, textoDoMotivoDoRemanejo } from './rotulos'
import { feitoPor, remanejosEmOrdem, textosDoRemanejo } from './textosDoHistorico'

/**
 * Shown for every `permission-denied` error, so the text has to cover both a missing permission
 * and shifts changed by someone else at the same time.
 */
const SEM_PERMISSAO =
  'O servidor recusou: encerrar tira os plantões do destino e precisa das ações Editar e Excluir (Admin, RH ou Operacional). Se alguém mexeu nesses plantões ao mesmo tempo, tente de novo. Nada foi gravado.'

/**
 * A return date equal to the first day means that no day was worked, so the whole remanejo is
 * undone. Any other date is worded as an early end, and that text says "amanhã", so the caller
 * must pass tomorrow in that case.
 */
function perguntaDaVolta({ funcionarioNome, dePostoNome, paraPostoNome, deISO }: Remanejo, volta: Dia): PedidoDeTexto {
  const nome = primeiroNome(funcionarioNome) || 'a pessoa'
  const origem = dePostoNome || 'origem'
  const avise = ` O sistema ainda não avisa ${nome} sozinho: avise por telefone ou mensagem.`
  const campo = { rotulo: 'Motivo', minimo: MINIMO_DO_MOTIVO }
  return volta === deISO
    ? {
        ...campo,
        titulo: 'Desfazer o remanejo',
        mensagem: `${nome} não vai mais para ${paraPostoNome || 'o destino'}: os dias voltam à escala de ${origem} (os plantões de lá ficam para publicar). O registro fica, marcado como desfeito.${avise}`,
        confirmar: 'Desfazer o remanejo',
      }
    : {
        ...campo,
        titulo: 'Encerrar o remanejo antes',
        mensagem: `${nome} volta a ${origem} amanhã (${diaBr(volta)}); os plantões de lá ficam para publicar. Os dias até hoje ficam como foram. O registro fica, marcado como encerrado.${avise}`,
        confirmar: 'Encerrar e voltar amanhã',
      }
}

function BotaoDaVolta({ remanejo }: { remanejo: Remanejo }) {
  const { gravar, gravando } = useGravacao({
    frase: erro =>
      classeDoErro(erro) === 'permission-denied'
        ? SEM_PERMISSAO
        : `Não alterei: ${mensagemSemPonto(erro)}. Tente de novo; nada foi gravado.`,
  })
  // Splits on the same boundary as `volta` below, so the label and the action agree: a remanejo
  // that starts today has already begun and is ended, not undone.
  const comecou = remanejo.deISO <= hoje()

  async function trazerDeVolta() {
    // Today is read again on click, so a page left open past midnight does not use an old date.
    // For a start on the 10th: on the 8th the return is the 10th, which undoes it; on the 10th it
    // is the 11th, which keeps the first day.
    const volta = remanejo.deISO > hoje() ? remanejo.deISO : somarDias(hoje(), 1)
    // Null means the question was dismissed, and it leaves before anything is read or written.
    const motivo = await pedirTexto(perguntaDaVolta(remanejo, volta))
    if (motivo === null) return null
    // Read after the answer rather than before the question, so the time spent typing the reason
    // does not make the list stale.
    const turnos = await lerUmaVez('turnos', onde('remanejoId', '==', remanejo.id))
    const origem = remanejo.dePostoNome || 'origem'
    // The sentence follows what `encerrarRemanejo` reports, not what the question announced.
    const feito =
      (await encerrarRemanejo(remanejo, volta, motivo, hoje(), turnos)) === 'desfeito'
        ? `Remanejo desfeito. Os dias voltaram à escala de ${origem}`
        : `Remanejo encerrado: volta a ${origem} em ${diaBr(volta)}`
    return `${feito} — publique os plantões de lá na Agenda.`
  }

  return (
    <Botao
      variante="escritorio"
      aria-label={`${comecou ? 'Encerrar' : 'Desfazer'} o remanejo de ${remanejo.funcionarioNome || 'a pessoa'}`}
      disabled={gravando}
      onClick={() => gravar(trazerDeVolta)}
    >
      {gravando ? 'Gravando…' : comecou ? 'Encerrar antes' : 'Desfazer'}
    </Botao>
  )
}

export function HistoricoDeRemanejos() {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoDoHistorico()
  // An invalid period points the hook at `semColecao`, since the hook itself cannot be skipped.
  // The query cuts only by end date; the start is compared when the rows are passed on. For 10 to
  // 20, a remanejo from 5 to 12 appears, one from 21 to 25 is read but filtered out, and one from
  // 1 to 9 is not requested.
  const { data, carregando, erro } = useCollection<Remanejo>(
    periodoValido(periodo) ? REMANEJOS : semColecao,
    onde('ateISO', '>=', periodo.de),
  )
  const encerra = !!ator && temPapel(ator, 'Admin', 'RH', 'Operacional') && atorPode(ator, 'editar')
  return (
    <ListaDoHistorico
      periodo={periodo}
      aoMudarPeriodo={setPeriodo}
      registros={remanejosEmOrdem(data.filter(({ deISO }) => deISO <= periodo.ate)).reverse()}
      carregando={carregando}
      erro={erro}
      nome={['remanejamento', 'remanejamentos']}
      vazio={{
        titulo: 'Nenhum remanejamento neste período.',
        dica: 'Um remanejo se lança na Agenda da Escala: abra o dia e escolha "Remanejar para outro posto".',
      }}
      estados={ESTADOS_DO_REMANEJO}
      postosDe={({ dePostoId, paraPostoId }) => [dePostoId, paraPostoId]}
      pessoasDe={({ funcionarioNome }) => [funcionarioNome]}
      papel={papelDosRemanejos}
    >
      {(remanejo, nomeDoPosto) => {
        const { postos, periodo, volta, plantoes, fim, estado } = textosDoRemanejo(remanejo)
        const { encerradoPor, ateISO } = remanejo
        // The stored state can still be `valendo` after the last day, so the return is deduced
        // from the date. The comparison is strict because the person is still away on the last
        // day.
        const jaVoltou = remanejo.estado === 'valendo' && ateISO < hoje()
        const valendo = remanejo.estado === 'valendo' && !jaVoltou
        // Someone limited to certain posts gets the button only if the destination is one whose
        // name they can resolve.
        const veODestino = veOndeTodosTrabalham() || !!nomeDoPosto(remanejo.paraPostoId)
        // The button needs `ateISO` after today, since on the last day the return is already
        // tomorrow. With an end on the 15th, it shows on the 14th; on the 15th the row is still in
        // force without it; on the 16th it reads "Já voltou".
        return (
          <LinhaDoHistorico
            titulo={`${remanejo.funcionarioNome || '—'} · ${postos}`}
            detalhe={
              <>
                {periodo} · <strong>{volta}</strong> · {plantoes} · {textoDoMotivoDoRemanejo(remanejo)}
              </>
            }
            rastro={[feitoPor('Lançado', remanejo.lancadoPor), encerradoPor && `${fim} · ${encerradoPor.motivo}`]}
            situacao={jaVoltou ? 'Já voltou' : estado}
            valendo={valendo}
            acao={encerra && veODestino && valendo && ateISO > hoje() && <BotaoDaVolta remanejo={remanejo} />}
          />
        )
      }}
    </ListaDoHistorico>
  )
}
