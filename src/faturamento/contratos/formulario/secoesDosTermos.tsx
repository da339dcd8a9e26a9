/*
 * Draws two sections of the contract form, the terms and the billing. Neither holds the values:
 * they arrive in `form`, edits leave through `mudar` as partial changes, and messages come back in
 * `erros`. Plain text fields are wired by `ligar`, while numbers, dates, ticks and nested objects
 * call `mudar` themselves, after converting where needed. Changing the client is the exception and
 * goes to `trocarCliente`. When the contract is leaving a client, `sai` tells the billing section
 * which values will be removed on saving, and their hints say so.
 */
import type { ReactNode } from 'react'
import { CamposDaCobranca, CamposDoCalendario } from '@/cadastro/clientes/CamposDaCobranca'
import { useEquipe } from '@/cadastro/clientes/useEquipe'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import type { ServicoFiscal } from '../../fiscal/tipos'
import { useServicosFiscais } from '../../fiscal/useServicosFiscais'
import { INDICES_COM_SERIE } from '../reajusteContrato'
import { type DoClienteAnterior, SAI_AO_SALVAR } from './doClienteAnterior'
import { type FormularioDoContrato, INDICE_PADRAO, type PropsDaSecao } from './formularioDoContrato'

/**
 * Both the options shown and the check on what comes back: the chosen text is looked up here,
 * which gives it the exact type, and a text not found leaves the status as it was.
 */
const STATUS = ['Ativo', 'Suspenso', 'Encerrado'] as const

/**
 * Keeps the names of the fields that accept any string. `descricao` passes; `valorMensalCentavos`
 * is a number and becomes `never`, as would a field limited to fixed words, since arbitrary text
 * doesn't fit it. Indexing by the keys then joins the names, and the `never` entries vanish.
 */
type CampoDeTexto = {
  [C in keyof FormularioDoContrato]: string extends FormularioDoContrato[C] ? C : never
}[keyof FormularioDoContrato]

/**
 * Gives the value and handler to spread on an input, so the same pair serves text boxes, text
 * areas and selects. It reads `form` at each render, so the input shows what the parent holds and
 * not a copy of its own.
 */
const ligar = ({ form, mudar }: PropsDaSecao, campo: CampoDeTexto) => ({
  value: form[campo],
  // Asks for no more of the event than `target.value`. Typing in `descricao` calls `mudar({
  // descricao: '...' })`, one field at a time. TypeScript doesn't check a computed key of a union
  // type field by field, so `CampoDeTexto` is what ensures that text never lands in a number or an
  // object.
  onChange: ({ target }: { target: { value: string } }) => mudar({ [campo]: target.value }),
})

/** Os ativos, e o que já estava escolhido. */
export const opcoesDosServicos = (servicos: readonly ServicoFiscal[], escolhido?: string | null) =>
  servicos
    .filter(({ id, ativo }) => ativo !== false || id === escolhido)
    .sort((a, b) => compararTexto(a.nome, b.nome))
    .map(({ id, nome, itemLc116 }) => ({ id, nome: itemLc116 ? `${nome} (${itemLc116})` : nome }))

/**
 * `mudanca` and `ondeMudou` work as a pair. The question is drawn just below the fields it
 * concerns: the client and company, the value, or the status. Given without `ondeMudou`, it is not
 * drawn.
 */
interface PropsDosTermos extends PropsDaSecao {
  clientes: readonly Cliente[]
  /**
   * May include inactive companies: the select leaves them out, except the one the contract
   * already has, which would otherwise show as not chosen.
   */
  empresas: readonly Empresa[]
  /**
   * Receives only the new id, and the section changes nothing else by itself: what must follow a
   * change of client is up to whoever passes this.
   */
  trocarCliente: (clienteId: string) => void
  /** Desde quando vale o cliente, a empresa, o valor ou a situação que se escolheu agora. */
  mudanca?: ReactNode
  /** O que a pergunta segue. */
  ondeMudou?: 'partes' | 'valor' | 'situacao'
}

/**
 * What is left in `secao` after taking out this section's own props is exactly what `ligar` needs.
 * The due day is typed as text and stored as a number: non-digits are dropped, so "1a" becomes 1,
 * and an emptied box becomes 0. Zero is shown as blank and refused by the schema, so clearing the
 * field leads to an error on saving and not to a hidden day.
 */
export function SecaoDosTermos({ clientes, empresas, trocarCliente, mudanca, ondeMudou, ...secao }: PropsDosTermos) {
  const { form, mudar, erros } = secao
  // The contract's current index goes in last, so one that is no longer offered stays selectable
  // and isn't lost on editing. The set drops repeats: a contract on the default index adds
  // nothing, and the default stays first.
  const indices = new Set([INDICE_PADRAO, ...INDICES_COM_SERIE, 'Sem reajuste', form.reajusteIndice])
  return (
    <SecaoDoFormulario id="termos" titulo="O contrato">
      <GradeDoFormulario>
        <CampoForm label="Cliente" required error={erros.clienteId}>
          <Selecao
            ordenar
            value={form.clienteId}
            aoEscolher={trocarCliente}
            vazio="Escolha o cliente"
            semOpcoes={SEM_CADASTRO.cliente}
            opcoes={clientes}
          />
        </CampoForm>
        <CampoForm label="Empresa que executa" error={erros.empresaId} hint="É ela que fatura.">
          <Selecao
            {...ligar(secao, 'empresaId')}
            vazio="Escolha a empresa"
            semOpcoes={SEM_CADASTRO.empresa}
            opcoes={empresas.filter(({ id, ativo }) => ativo !== false || id === form.empresaId)}
          />
        </CampoForm>
        {ondeMudou === 'partes' && mudanca}
        <CampoForm label="Objeto" required error={erros.descricao} className={CAMPO_INTEIRO}>
          <CampoTexto {...ligar(secao, 'descricao')} placeholder="Ex.: portaria 24 horas" />
        </CampoForm>
        <CampoForm label="Valor mensal" required error={erros.valorMensalCentavos}>
          <CampoDinheiro
            valueCents={form.valorMensalCentavos}
            aoMudar={valorMensalCentavos => mudar({ valorMensalCentavos })}
          />
        </CampoForm>
        {ondeMudou === 'valor' && mudanca}
        <CampoForm label="Dia do vencimento" required error={erros.diaVencimento} hint="No mês seguinte ao do serviço.">
          <CampoTexto
            inputMode="numeric"
            maxLength={2}
            className="text-right tabular-nums"
            value={form.diaVencimento || ''}
            aoMudar={diaVencimento => mudar({ diaVencimento: Number(soDigitos(diaVencimento)) })}
          />
        </CampoForm>
        <CampoForm label="Início da vigência" required error={erros.vigenciaInicio}>
          <CampoData value={form.vigenciaInicio} aoMudar={vigenciaInicio => mudar({ vigenciaInicio })} />
        </CampoForm>
        <CampoForm label="Fim da vigência" error={erros.vigenciaFim} hint="Em branco: sem prazo final.">
          <CampoData value={form.vigenciaFim} aoMudar={vigenciaFim => mudar({ vigenciaFim })} />
        </CampoForm>
        <CampoForm label="Índice de reajuste">
          <Selecao {...ligar(secao, 'reajusteIndice')} opcoes={[...indices]} />
        </CampoForm>
        <CampoForm
          label="Situação"
          hint={
            form.status === 'Encerrado'
              ? 'Fatura-se até o fim da vigência: escreva nele o último dia do serviço.'
              : 'Só o contrato ativo é faturado.'
          }
        >
          <Selecao
            value={form.status}
            aoEscolher={status => mudar({ status: STATUS.find(um => um === status) ?? form.status })}
            opcoes={STATUS}
          />
        </CampoForm>
        {ondeMudou === 'situacao' && mudanca}
        <CampoForm label="Observações" className={CAMPO_INTEIRO}>
          <CaixaDeTexto rows={2} {...ligar(secao, 'observacao')} />
        </CampoForm>
      </GradeDoFormulario>
      <LinhaDeMarcar
        checked={form.administracaoPublica}
        aoMudar={administracaoPublica => mudar({ administracaoPublica })}
      >
        Contrato com a administração pública
      </LinhaDeMarcar>
    </SecaoDoFormulario>
  )
}

/**
 * `sai` is null when there is no former client to speak of; the hints then fall back to their
 * usual text, or to none.
 */
type PropsDoFaturamento = PropsDaSecao & { clientes: readonly Cliente[]; sai: DoClienteAnterior | null }

/**
 * Direct issue shows unticked and locked while automatic billing is off, but its own value in the
 * form is untouched, so turning automatic billing back on brings the earlier choice back.
 * `camposDoContrato` applies the same condition when saving. The contract's own client is left out
 * of the possible payers.
 */
export function SecaoDoFaturamento({ clientes, sai, ...secao }: PropsDoFaturamento) {
  const { form, mudar, erros } = secao
  // While the catalogue loads, or if it can't be read, the select is locked: the options would be
  // incomplete, and the stored `fiscalServicoId` must survive the save. Once it is read, inactive
  // services are hidden except the chosen one.
  const { config, carregando, ilegivel } = useServicosFiscais()
  const equipe = useEquipe()
  return (
    <SecaoDoFormulario id="faturamento" titulo="Faturamento">
      <GradeDoFormulario>
        <CampoForm
          label="Serviço fiscal (vai na nota)"
          className={CAMPO_INTEIRO}
          hint={ilegivel && 'Não consegui ler o catálogo de serviços: fica o que já estava escolhido.'}
        >
          <Selecao
            {...ligar(secao, 'fiscalServicoId')}
            disabled={carregando || ilegivel}
            vazio="Não escolhido"
            opcoes={opcoesDosServicos(config.servicos, form.fiscalServicoId)}
          />
        </CampoForm>
        <CampoForm label="Quem recebe a fatura" hint={sai?.faturamentoContato && SAI_AO_SALVAR}>
          <CampoTexto {...ligar(secao, 'faturamentoContato')} />
        </CampoForm>
        <CampoForm
          label="E-mail da fatura"
          error={erros.faturamentoEmail}
          hint={sai?.faturamentoEmail ? SAI_AO_SALVAR : 'Em branco, vale o do cliente.'}
        >
          <CampoTexto inputMode="email" {...ligar(secao, 'faturamentoEmail')} />
        </CampoForm>
        <CampoForm
          label="Instruções para faturar"
          className={CAMPO_INTEIRO}
          hint={sai?.faturamentoObs ? SAI_AO_SALVAR : 'O número do empenho, por exemplo: lê-as quem emite cada fatura.'}
        >
          <CaixaDeTexto rows={2} {...ligar(secao, 'faturamentoObs')} />
        </CampoForm>
      </GradeDoFormulario>
      <div>
        <LinhaDeMarcar
          checked={form.faturamentoAutomatico}
          aoMudar={faturamentoAutomatico => mudar({ faturamentoAutomatico })}
          detalhe="Todo dia 1º nasce a prevista do mês que terminou."
        >
          Faturar automaticamente
        </LinhaDeMarcar>
        <LinhaDeMarcar
          checked={form.faturamentoAutomatico && form.faturamentoEmitirDireto}
          disabled={!form.faturamentoAutomatico}
          aoMudar={faturamentoEmitirDireto => mudar({ faturamentoEmitirDireto })}
          detalhe="A fatura já nasce emitida e numerada, a menos que a triagem a segure."
        >
          Emitir direto
        </LinhaDeMarcar>
      </div>
      <SubsecaoDoFormulario titulo="Calendário" descricao="O que ficar em branco segue o cadastro do cliente.">
        <CamposDoCalendario valor={form.calendario} mudar={calendario => mudar({ calendario })} />
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario titulo="Cobrança">
        <CamposDaCobranca
          noContrato
          valor={form.cobranca}
          mudar={cobranca => mudar({ cobranca })}
          pagadores={clientes.filter(({ id }) => id !== form.clienteId)}
          equipe={equipe}
          dicaDoPagador={sai?.pagador && SAI_AO_SALVAR}
        />
      </SubsecaoDoFormulario>
    </SecaoDoFormulario>
  )
}
