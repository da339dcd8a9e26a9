/*
 * Issues one invoice for the nights of a single house. Choosing the house yields its unbilled
 * nights, all ticked at first; the ticked ones give the subtotal, the amount already paid through
 * cancelled invoices and, from that, a suggested discount and note. What the user types takes
 * precedence over each suggestion. Issuing sends the choices together with the figures seen on
 * screen, closes the window, and only then tries to keep the payment instructions for later
 * invoices.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useRef, useState } from 'react'
import { diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { oQueFaltaLer } from '@/data/leituras/estado'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { empresaQueEmite } from '@/faturamento/cobrar/recebimento'
import { fechamentoQueVale } from '@/faturamento/fechamento/travaFaturamento'
import { useTravas } from '@/faturamento/fechamento/useTravas'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { TODO_O_PERIODO } from '../noite/periodo'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { agirNaFatura } from './chamada'
import {
  descontoDoJaPago,
  eventosFaturaveis,
  jaPagoPorCanceladas,
  noitesSemContratante,
  PRAZO_DA_FATURA,
} from './fatura'
import type { CobrancaNaTela } from './useCobrancaDosEventos'

/**
 * In desconto and observacao null means untouched, which differs from a typed 0 or '': those are
 * choices and stop the suggestion from being used. dias is text because it feeds a text field.
 */
const VAZIO = {
  empresaId: '',
  /** Enquanto ninguém os escreve, são os do que a casa já pagou. */
  desconto: null as number | null,
  observacao: null as string | null,
  acrescimo: 0,
  dias: String(PRAZO_DA_FATURA),
}

/** As noites de um mês já fechado contariam no seguinte também sozinhas. */
function AvisoDeVariosMeses({ dias }: { dias: readonly Dia[] }) {
  const { cfgDp, cfgFat } = useTravas()
  const { ate } = fechamentoQueVale(cfgDp, cfgFat)
  // Each night is turned into the month it counts in, then repeats are removed and the earliest
  // comes first. Nights of 2026-05-02 and 2026-04-30 give 2026-04 and 2026-05; if April is closed,
  // both give 2026-05 and nothing is shown. No nights leaves outros empty too, so conta is defined
  // past the next check.
  const [conta, ...outros] = [...new Set(dias.map(dia => diaEmMesAberto(dia, ate).slice(0, 7)))].sort()
  if (!outros.length) return null
  // Compares a day with a month as text: '2026-04-30' < '2026-05' is true, while '2026-05-02' <
  // '2026-05' is false. True therefore means that some night belongs to an earlier, closed month
  // and was pushed forward.
  const qual = dias.some(dia => dia < conta!) ? 'o primeiro por fechar' : 'o mês da primeira noite'
  return (
    <Aviso>
      A fatura toda conta em {mesBr(conta)}, {qual}. Para contar cada mês no seu, emita uma por mês.
    </Aviso>
  )
}

interface Props {
  dados: Pick<DadosDosEventos, 'eventos' | 'presencasIdx' | 'clientes'>
  faturas: readonly FaturaDeEvento[]
  cobranca: Pick<CobrancaNaTela, 'empresas' | 'cobranca' | 'leitura'>
  aoFechar: () => void
}

export function JanelaDaFatura({ dados, faturas, cobranca, aoFechar }: Props) {
  const { empresas } = cobranca
  const comoPagarGuardado = cobranca.cobranca.instrucoesPagamento ?? ''
  const notify = useToast()
  const { cfg } = useEventosConfig()
  // A mesma em todas as tentativas: uma resposta que se perdeu não emite duas faturas.
  const chave = useRef(novoId())
  const [clienteId, setClienteId] = useState('')
  // Null means every billable night is ticked; an empty list means the user unticked them all.
  const [marcados, setMarcados] = useState<readonly string[] | null>(null)
  const [form, setForm] = useState(VAZIO)
  // While nobody types, the state is undefined and the field follows the saved text, even if that
  // is read later. Once typed, even '' stays as typed.
  const [comoPagar = comoPagarGuardado, setComoPagar] = useState<string>()
  const { gravar, gravando } = useGravacao()
  const mudar = (mudanca: Partial<typeof form>) => setForm(antes => ({ ...antes, ...mudanca }))

  // Adds no date limit to the nights dados already holds, and leaves out those already on an
  // invoice.
  const faturaveis = clienteId
    ? eventosFaturaveis(dados.eventos, dados.presencasIdx, faturas, clienteId, TODO_O_PERIODO).filter(
        e => !e.jaFaturado,
      )
    : []
  // With an empty client list, a night without a contractor could not be told from clients not
  // read yet, so no warning is given.
  const semContratante = dados.clientes.length
    ? noitesSemContratante(dados.eventos, dados.presencasIdx, faturas, dados.clientes)
    : []
  // Filtering faturaveis, rather than trusting marcados, drops a ticked night that has meanwhile
  // stopped being billable.
  const escolhidos = faturaveis.filter(({ evento }) => !marcados || marcados.includes(evento.id))
  const subtotal = escolhidos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // Depends on the ticked nights, so ticking or unticking one can change the amount already paid
  // and the suggestion with it.
  const jaPago = jaPagoPorCanceladas(
    faturas,
    escolhidos.map(({ evento }) => evento.id),
    clienteId,
  )
  // The suggestion lives only while the discount is untouched. For a subtotal of 50,000 with
  // 20,000 already paid, it discounts 20,000 and the total is 30,000. Typing a discount also
  // withdraws the suggested note, unless the user wrote one; typing only a note keeps the
  // suggested discount.
  const doJaPago = form.desconto === null && jaPago ? descontoDoJaPago(jaPago, subtotal) : null
  const desconto = form.desconto ?? doJaPago?.descontoCentavos ?? 0
  const observacao = form.observacao ?? doJaPago?.observacao ?? ''
  // May be negative while the discount is too large; the screen then shows zero, and the check on
  // desconto prevents issuing.
  const total = subtotal - desconto + form.acrescimo
  // Uses || so that '' falls through: the company picked here, then the configured issuer, then
  // the one empresaQueEmite finds among the companies.
  const empresaId = form.empresaId || cfg.empresaEmissoraId || empresaQueEmite({}, empresas)?.id || ''
  // An empty string means no error. Missing nights are reported only after a house is chosen,
  // because before that there is no list to tick.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    cliente: clienteId ? '' : 'Escolha a casa de show.',
    eventos: clienteId && !escolhidos.length ? 'Marque ao menos um evento para cobrar.' : '',
    empresa: empresaId ? '' : 'Escolha a empresa que emite a fatura.',
    desconto: desconto > subtotal ? 'O desconto passa do valor dos eventos.' : '',
  }))

  const alternar = (id: string, com: boolean) => {
    // Starts from the nights actually ticked, which turns the initial null into an explicit list:
    // unticking n1 out of n0 and n1 stores ['n0'].
    const antes = escolhidos.map(({ evento }) => evento.id)
    setMarcados(com ? [...antes, id] : antes.filter(outro => outro !== id))
  }

  async function emitir() {
    if (cobrarErros()) return
    // totalVistoCentavos and jaPagoVistoCentavos carry the figures the user saw, beside the inputs
    // that produced them. An empty number of days is sent as 0.
    const feito = await gravar(
      () =>
        agirNaFatura({
          acao: 'emitir',
          chave: chave.current,
          clienteId,
          empresaId,
          eventoIds: escolhidos.map(({ evento }) => evento.id),
          descontoCentavos: desconto,
          acrescimoCentavos: form.acrescimo,
          diasDeVencimento: Number(form.dias) || 0,
          observacao,
          totalVistoCentavos: total,
          jaPagoVistoCentavos: jaPago?.centavos ?? 0,
        }),
      'emitir a fatura',
    )
    if (!feito) return
    // The invoice already exists here, so the window closes before the instructions are saved; a
    // failure there must not invite issuing again.
    aoFechar()
    await guardarComoPagar()
  }

  async function guardarComoPagar() {
    const instrucoesPagamento = comoPagar.trim()
    // Blank or unchanged text is not written, so clearing the field does not erase the saved
    // instructions.
    if (!instrucoesPagamento || instrucoesPagamento === comoPagarGuardado.trim()) return
    // The error is caught here because the invoice stands regardless; the notice says so and tells
    // what was not kept.
    try {
      await gravarEdicao(
        'config',
        'faturamento',
        { instrucoesPagamento: comoPagarGuardado },
        { instrucoesPagamento },
        { criar: true },
      )
    } catch (erro) {
      notify(
        `A fatura foi emitida, mas o "como pagar" não ficou guardado para as próximas: ${mensagemDeErro(erro, 'guardar o "como pagar"')}`,
        'error',
      )
    }
  }

  return (
    <Janela
      open
      size="lg"
      title="Emitir fatura"
      aoFechar={aoFechar}
      principal={{ rotulo: 'Emitir a fatura', gravando, aoClicar: emitir }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <CampoForm label="Contratante" required error={erros.cliente}>
            <Selecao
              value={clienteId}
              vazio="Escolha a casa"
              opcoes={dados.clientes}
              ordenar
              aoEscolher={id => {
                setClienteId(id)
                // Ids ticked for the previous house would match none of the new one's nights; null
                // ticks all of them again.
                setMarcados(null)
              }}
            />
          </CampoForm>
          <CampoForm label="Empresa que emite" required error={erros.empresa}>
            <Selecao
              value={empresaId}
              vazio="Escolha a empresa"
              opcoes={empresas}
              ordenar
              aoEscolher={id => mudar({ empresaId: id })}
            />
          </CampoForm>
        </GradeDoFormulario>
        {semContratante.length > 0 && (
          <Aviso>
            {pluralizar(semContratante.length, 'noite', 'noites')} por cobrar, fora desta lista porque a casa não tem
            contratante: {[...new Set(semContratante.map(({ evento }) => evento.localNome))].join(', ')}. Escolha o
            contratante em Eventos → Casas; depois abra cada evento e salve.
          </Aviso>
        )}
        {clienteId && (
          <GrupoForm label="Noites a cobrar" error={erros.eventos}>
            <div className="flex flex-col gap-1">
              {faturaveis.map(({ evento, valorCentavos, pessoas, comAceite }) => (
                <LinhaDeMarcar
                  key={evento.id}
                  checked={escolhidos.some(e => e.evento.id === evento.id)}
                  aoMudar={com => alternar(evento.id, com)}
                  detalhe={`${pessoas} pessoa(s) · ${formatarCentavos(valorCentavos)}`}
                >
                  {diaBr(evento.data)} · {evento.localNome} {evento.nome && `· ${evento.nome}`}{' '}
                  {!comAceite && <Selo tom="atencao">sem aceite</Selo>}
                </LinhaDeMarcar>
              ))}
              {!faturaveis.length && (
                <NotaDoFormulario>
                  Nenhuma noite encerrada por cobrar neste período. Aumente o período da tela para ver as mais antigas.
                </NotaDoFormulario>
              )}
            </div>
          </GrupoForm>
        )}
        <AvisoDeVariosMeses dias={escolhidos.map(({ evento }) => evento.data)} />
        <GradeDoFormulario>
          <CampoForm
            label="Desconto"
            error={erros.desconto}
            hint={jaPago && (doJaPago ? jaPago.frase : `Desconte ${jaPago.frase}`)}
          >
            <CampoDinheiro valueCents={desconto} aoMudar={novo => mudar({ desconto: novo })} />
          </CampoForm>
          <CampoForm label="Acréscimo">
            <CampoDinheiro valueCents={form.acrescimo} aoMudar={acrescimo => mudar({ acrescimo })} />
          </CampoForm>
          <CampoForm label="Vence em quantos dias" hint={`Emitida hoje, ${diaBr(hoje())}.`}>
            <CampoTexto
              inputMode="numeric"
              value={form.dias}
              aoMudar={dias => mudar({ dias: dias.replace(/\D/g, '').slice(0, 3) })}
            />
          </CampoForm>
        </GradeDoFormulario>
        <CampoForm label="Observação" hint="Sai impressa na fatura.">
          <CaixaDeTexto maxLength={2000} value={observacao} aoMudar={nova => mudar({ observacao: nova })} />
        </CampoForm>
        <CampoForm label="Como pagar" hint="Sai em todas as faturas dos eventos.">
          {/* Escrito antes de se ler o que há, ficaria por cima dele. */}
          <CaixaDeTexto
            maxLength={1000}
            disabled={!!oQueFaltaLer(cobranca.leitura)}
            value={comoPagar}
            aoMudar={setComoPagar}
          />
        </CampoForm>
        <p className="text-right text-lg font-semibold" role="status">
          Total: {formatarCentavos(Math.max(0, total))}
        </p>
      </div>
    </Janela>
  )
}
