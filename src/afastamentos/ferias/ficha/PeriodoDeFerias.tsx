/*
 * Draws one holiday period: its dates and state, the payment deadline or the payment made, the
 * buttons that its state allows, and the warnings that bear on it. Nothing is written here; the
 * buttons call the functions received in `acoes`. The work record read by
 * `useTrabalhoDoAquisitivo` feeds both the receipt preview and the payment, which stay disabled
 * until it arrives. The notice box, the money paid through cancelled periods and the 13th salary
 * already paid are worked out from the same props and shown below the main line.
 */
import { Printer, Send } from 'lucide-react'
import { CANCELADA, datasDasFerias, prazoLegalDePagamentoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { CopiasRespondidas } from '@/comunicacao/publicados/CopiasRespondidas'
import type { Dia } from '@/data/calendario/dias'
import type { Calendario } from '@/data/calendario/feriados'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { porqueNaoAdianta } from '../../decimo/parcelaJaPaga'
import type { Ferias } from '../../tipos'
import { type PrazoDoAvisoDeFerias, prazoDoAvisoDeFerias } from '../avisoDeFerias'
import { pagoPelasCanceladas } from '../pagoPelasCanceladas'
import { useOQueContaNasFerias } from '../useOQueContaNasFerias'
import { type QuemSaiDeFerias, useTrabalhoDoAquisitivo } from '../useTrabalhoDoAquisitivo'
import type { AcoesDasFerias } from './useFeriasDaFicha'

/**
 * A full `Record`: adding a status to `Ferias` will not compile until it has a tone here.
 */
const TOM_DA_SITUACAO: Record<Ferias['status'], Tom> = { Programada: 'info', Paga: 'ok', Cancelada: 'neutro' }

/**
 * Partial on purpose of the lookup in `CaixaDoAviso`: a situation not listed here falls back to
 * `info`.
 */
const GRAVIDADE_DO_AVISO: Partial<Record<PrazoDoAvisoDeFerias['situacao'], Gravidade>> = {
  atrasado: 'impede',
  'a-comunicar': 'atencao',
}

interface PropsDoPeriodo {
  /**
   * The period drawn by this item; it is also expected to be in `registros`.
   */
  ferias: Ferias
  /** Todas as da pessoa. */
  registros: readonly Ferias[]
  /**
   * The open file together with the saved person, from which the work record and the hiring date
   * are taken.
   */
  quem: QuemSaiDeFerias
  hoje: Dia
  /**
   * Calendar for the posts of this person, used to find the last legal day to pay.
   */
  feriados: Calendario
  podeMudar: boolean
  acoes: AcoesDasFerias
}

/**
 * Shows the holiday notice in one of two forms: a plain line with a print link when the matter is
 * closed, or a box where the notice can be printed, published and acknowledged. When there is no
 * deadline to speak of, it shows nothing.
 */
function CaixaDoAviso({ ferias, hoje, podeMudar, acoes }: PropsDoPeriodo) {
  const prazo = prazoDoAvisoDeFerias({ ...ferias, hoje })
  if (!prazo) return null
  // Taken out into a constant so that the null check below still holds inside the click handler;
  // TypeScript would not keep it for `acoes.publicarAviso`.
  const { publicarAviso } = acoes
  // ISO days compare correctly as text. The comparison is strict, so on the last day of the
  // holidays the full box is still shown.
  const jaPassou = datasDasFerias(ferias.inicio, ferias.diasGozados).fimISO < hoje
  // Both conditions are needed: holidays already over but without an acknowledgement keep the full
  // box, so the day can still be entered.
  if (jaPassou && ferias.comunicadoEm)
    return (
      <p className="text-sm text-slate-600">
        {prazo.oQue}{' '}
        <button
          type="button"
          className="font-medium text-marca-700 underline-offset-2 hover:underline"
          onClick={() => acoes.imprimirAviso(ferias)}
        >
          Imprimir aviso
        </button>
      </p>
    )
  // Printing is open to whoever sees the file, while publishing and entering the acknowledgement
  // day need edit rights. The field's id carries the period's id because several boxes can be on
  // the same page.
  return (
    <Aviso gravidade={GRAVIDADE_DO_AVISO[prazo.situacao] ?? 'info'}>
      <p className="font-medium">{prazo.oQue}</p>
      <div className="mt-2 flex flex-wrap items-center gap-x-3 gap-y-2">
        <Botao
          variante="escritorio"
          icone={<Printer aria-hidden size={14} />}
          onClick={() => acoes.imprimirAviso(ferias)}
        >
          Imprimir aviso
        </Botao>
        {publicarAviso && podeMudar && (
          <Botao
            variante="escritorio"
            icone={<Send aria-hidden size={14} />}
            onClick={() => void publicarAviso(ferias)}
          >
            Publicar aviso no portal
          </Botao>
        )}
        <fieldset disabled={!podeMudar} className="flex items-center gap-2">
          <label htmlFor={`ciencia-${ferias.id}`}>ciência em</label>
          <CampoData
            id={`ciencia-${ferias.id}`}
            className="w-40"
            value={ferias.comunicadoEm}
            aoCompletar={dia => void acoes.registrarCiencia(ferias, dia)}
          />
        </fieldset>
      </div>
    </Aviso>
  )
}

/** Férias já pagas mudam de mês com outras no lugar delas: o dinheiro que já saiu não pode sair outra vez. */
function PagoPelasCanceladas({ ferias, registros }: Pick<PropsDoPeriodo, 'ferias' | 'registros'>) {
  // The whole list is needed because the money is on another record, a cancelled one, and not on
  // the period being drawn.
  const pago = pagoPelasCanceladas(ferias, registros)
  if (!pago) return null
  // The remainder is mentioned only when it is below what was paid. With 3,123.45 paid and
  // 3,123.45 left, only the first amount appears; with 1,000.00 left, both do.
  const { canceladas, pagoCentavos, restaCentavos } = pago
  return (
    <Aviso>
      As férias de {diaBr(canceladas.inicio)}, canceladas, tinham um pagamento registrado:{' '}
      {formatarCentavos(pagoCentavos)} líquidos
      {restaCentavos < pagoCentavos && `, e restam ${formatarCentavos(restaCentavos)}`}. Se esse dinheiro ficou com a
      pessoa, pague agora só a diferença, e registre o pagamento no dia em que ele saiu.
    </Aviso>
  )
}

/** O 13º fechou-se depois de marcadas as férias, que pagariam outra metade dele. */
function useDecimoJaPago({ ferias, quem: { pessoa }, hoje }: PropsDoPeriodo): string | null {
  // Only a period still to be paid, and booked with the advance, can pay that half a second time.
  const adianta = ferias.status === 'Programada' && ferias.adiantar13
  // A hook cannot be skipped, so when the question does not arise it is called with an empty list
  // instead of the person.
  const pagas = useOQueContaNasFerias(adianta ? [pessoa.id] : []).parcelasDoDecimo(pessoa.id)
  return adianta ? porqueNaoAdianta(pagas, ferias, pessoa.admissao, hoje) : null
}

/**
 * The actions follow the status. A cancelled period has none; a paid one has the receipt and, with
 * edit rights, the correction of the day and the undoing; a programmed one has the preview and,
 * with edit rights, payment and cancellation.
 */
export function PeriodoDeFerias(props: PropsDoPeriodo) {
  const { ferias, quem, feriados, podeMudar, acoes } = props
  // Three outcomes are handled apart: without `trabalho` preview and payment are disabled,
  // `foraDoAlcance` explains that part of the pay is out of this user's reach, and `erro` says
  // what could not be read.
  const { trabalho, foraDoAlcance, erro } = useTrabalhoDoAquisitivo(ferias, quem)
  const decimoJaPago = useDecimoJaPago(props)
  const { inicio, diasGozados, diasAbono, status, aquisitivoDe, aquisitivoAte, pagoEm, valores } = ferias
  // Both dates come from the start and the number of days taken; sold days do not enter, as they
  // are not days away.
  const { fimISO, retornoISO } = datasDasFerias(inicio, diasGozados)
  const cancelada = status === CANCELADA
  // Entries that do not apply are false or empty and drop out in the `filter` before joining. With
  // 30 days taken and none sold, the second one disappears and leaves no stray separator.
  const detalhes = [
    pluralizar(diasGozados, 'dia', 'dias'),
    diasAbono > 0 && `${pluralizar(diasAbono, 'vendido', 'vendidos')}`,
    !cancelada && `volta em ${diaBr(retornoISO)}`,
    aquisitivoDe && `aquisitivo de ${diaBr(aquisitivoDe)} a ${diaBr(aquisitivoAte)}`,
  ]
  // A stored end date wins over the calculated one. The receipt of a paid period does not wait for
  // `trabalho`, unlike the preview. The `!!` before the later average matters: a plain zero would
  // be written on the page by React. Copies answered on the portal are shown for cancelled periods
  // too.
  return (
    <li className="flex flex-col gap-3 py-4 first:pt-0 last:pb-0">
      <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0">
          <p className="flex flex-wrap items-center gap-2 font-medium text-slate-900 tabular-nums">
            {diaBr(inicio)} a {diaBr(ferias.fim || fimISO)}
            <Selo tom={TOM_DA_SITUACAO[status]}>{status}</Selo>
          </p>
          <p className="mt-0.5 text-sm text-slate-600 tabular-nums">{detalhes.filter(Boolean).join(' · ')}</p>
          {!cancelada && (
            <p className="mt-0.5 text-sm text-slate-600 tabular-nums">
              {status === 'Paga'
                ? `Paga em ${diaBr(pagoEm)}${valores ? `: ${formatarCentavos(valores.liquidoCentavos)} líquidos` : ''}`
                : `Pagar até ${diaBr(prazoLegalDePagamentoDasFerias(inicio, feriados))}`}
            </p>
          )}
          {!!valores?.mediaDepoisCentavos && (
            <p className="mt-0.5 text-sm text-amber-800 tabular-nums">
              Horas que chegaram depois do pagamento subiram a média de{' '}
              {formatarCentavos(valores.mediaVariaveisCentavos)} para {formatarCentavos(valores.mediaDepoisCentavos)}. A
              diferença sai na folha do mês das férias.
            </p>
          )}
        </div>
        {!cancelada && (
          <div className="flex flex-wrap items-center gap-2">
            <Botao
              variante="escritorio"
              icone={<Printer aria-hidden size={14} />}
              disabled={status !== 'Paga' && (!trabalho || !!decimoJaPago)}
              onClick={() => acoes.imprimirRecibo(ferias, trabalho)}
            >
              {status === 'Paga' ? 'Recibo' : 'Prévia do recibo'}
            </Botao>
            {status === 'Paga' && podeMudar && (
              <>
                <Botao variante="escritorio" onClick={() => void acoes.corrigirODia(ferias)}>
                  Corrigir o dia
                </Botao>
                <Botao variante="escritorio" onClick={() => void acoes.desfazerPagamento(ferias)}>
                  Desfazer o pagamento
                </Botao>
              </>
            )}
            {status !== 'Paga' && podeMudar && (
              <>
                <Botao
                  variante="escritorio"
                  disabled={!trabalho}
                  onClick={() => trabalho && void acoes.marcarPaga(ferias, trabalho)}
                >
                  Marcar como paga
                </Botao>
                <Botao variante="escritorio" onClick={() => void acoes.cancelar(ferias)}>
                  Cancelar férias
                </Botao>
              </>
            )}
          </div>
        )}
      </div>
      {foraDoAlcance && (
        <Aviso>
          Parte do que esta pessoa ganha está em postos ou numa empresa que o seu acesso não inclui, e o recibo sairia
          menor. Peça a quem vê todos que registre o pagamento.
        </Aviso>
      )}
      <PagoPelasCanceladas {...props} />
      {decimoJaPago && (
        <Aviso gravidade="impede">
          {decimoJaPago} Estas férias pagariam outra metade: cancele-as e lance-as de novo sem o adiantamento.
        </Aviso>
      )}
      {!cancelada && <CaixaDoAviso {...props} />}
      <CopiasRespondidas
        semTitulo
        copias={acoes.respondidos(ferias)}
        papel={copia => acoes.papelRespondido(ferias, copia)}
      />
      {erro && (
        <Aviso gravidade="atencao" papel="status">
          O recibo espera o ponto do aquisitivo, o risco do posto e a convenção, que não consegui ler:{' '}
          {motivoDoErro(erro)}
        </Aviso>
      )}
    </li>
  )
}
