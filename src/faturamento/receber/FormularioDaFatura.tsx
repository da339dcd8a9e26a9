/*
 * Window for creating a one-off invoice or correcting an existing one, decided by whether fatura
 * is passed. All inputs edit one draft, form, from which the contract, its month, the field locks
 * and the errors are derived again on each render. A new invoice can be kept as planned or issued
 * through the triage; a correction sends only the fields that differ from the draft first loaded,
 * with a reason if the invoice is past the planned stage. Each of the three actions checks the
 * errors before it calls anything.
 */
import { type ReactNode, useState } from 'react'
import { ehDiaIso, ehMes } from '@/data/calendario/dias'
import { faturaPrevista } from '@/data/empresa/faturas'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { HistoricoDoLancamento } from '@/financeiro/lixeira/HistoricoDoLancamento'
import { SeletorDeCategoria, SeletorDeCentro } from '@/financeiro/plano/seletores'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { recusaDoMotivo } from '../aprovar/alcadaDoFaturamento'
import { useCadastrosDaCobranca } from '../cobrar/useCadastrosDaCobranca'
import { contratoDaFatura, recusaDeOutroCliente } from '../contratos/contratoNoMes'
import { contratosAteOEncerramento } from '../contratos/contratoSituacao'
import { duvidaDoQueCobra, respostaDoQueCobra } from '../contratos/mesCobrado'
import { novaChaveDeIdempotencia } from '../emitir/idempotencia'
import { useEmissaoComTriagem } from '../emitir/useEmissaoComTriagem'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { type CampoDaFatura, mexeNoMesDaFatura } from '../fatura/correcaoDaFatura'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { useTravas } from '../fechamento/useTravas'
import type { Fatura } from '../tipos'
import { BlocoDoContratoNaAvulsa, CaixaDoAdicional, type RascunhoDaFatura } from './BlocoDoContratoNaAvulsa'
import { EscolhaDoQueCobra, useMesDoContrato } from './EscolhaDoQueCobra'
import { JanelaDeAcaoDaFatura } from './JanelaDeAcaoDaFatura'
import { opcoesDeContrato } from './ligarAoContrato'

/**
 * Fills the gaps with '' or 0 so that the inputs stay controlled. The field cobra starts empty
 * even for an existing invoice, since the question is put only for new ones.
 */
const rascunhoDe = (fatura: Partial<Fatura>): RascunhoDaFatura => ({
  clienteId: fatura.clienteId ?? '',
  descricao: fatura.descricao ?? '',
  valorCentavos: fatura.valorCentavos ?? 0,
  dataVencimento: fatura.dataVencimento ?? '',
  competencia: fatura.competencia ?? '',
  empresaId: fatura.empresaId ?? '',
  postoId: fatura.postoId ?? '',
  categoriaId: fatura.categoriaId ?? '',
  centroCustoId: fatura.centroCustoId ?? '',
  observacao: fatura.observacao ?? '',
  contratoId: fatura.contratoId ?? '',
  cobra: '',
  deducoesInss: fatura.deducoesInss,
})

/**
 * Each entry is false when the field is fine and the message when it is not. A description of
 * blanks counts as empty because of trim, and a value of 0 is refused like a negative one. Applied
 * to new invoices only.
 */
const errosDaFatura = (form: RascunhoDaFatura) => ({
  clienteId: !form.clienteId && 'Escolha o cliente.',
  empresaId: !form.empresaId && 'Escolha a empresa que emite.',
  descricao: !form.descricao.trim() && 'Descreva o que está sendo cobrado.',
  valorCentavos: form.valorCentavos <= 0 && 'Informe o valor.',
  competencia: !ehMes(form.competencia) && 'Informe a competência (mês).',
  dataVencimento: !ehDiaIso(form.dataVencimento) && 'Informe o vencimento.',
})

/**
 * Passing vazio does two things in Escolha: it names the empty choice and makes the field
 * optional. Without it the field is marked as required and shows 'Escolha…'.
 */
interface PropsDaEscolha {
  rotulo: string
  erro?: string | false | null
  vazio?: string
  semOpcoes?: ReactNode
  dica?: string
  valor: string
  opcoes: Opcoes
  travada?: boolean
  escolher: (id: string) => void
}

const Escolha = ({ rotulo, erro, vazio, semOpcoes, dica, valor, opcoes, travada, escolher }: PropsDaEscolha) => (
  <CampoForm label={rotulo} required={!vazio} hint={dica} error={erro}>
    <SelecaoComBusca
      ordenar
      value={valor}
      disabled={travada}
      aoEscolher={escolher}
      vazio={vazio ?? 'Escolha…'}
      semOpcoes={semOpcoes}
      opcoes={opcoes}
    />
  </CampoForm>
)

/** Sem `fatura`, lança uma avulsa. */
export function FormularioDaFatura({ fatura, aoFechar }: { fatura?: Fatura; aoFechar: () => void }) {
  const { clientes, empresas, hoje, nomeDoCliente } = useCadastrosDaCobranca()
  const { empresaDoQueSeLanca } = useEmpresa()
  const { data: gravados, erro: semContratos } = useCollection('contratos')
  const contratos = contratosAteOEncerramento(gravados, useCollection('contratos_encerramentos').data)
  const { data: postos } = useCollection('postos')
  // aoFechar is handed over here, so closing after an issue is left to the triage flow; the other
  // two actions return a text instead.
  const { emitir, janelaDaTriagem } = useEmissaoComTriagem(useControlesDoFaturamento(), aoFechar)
  // The function is passed uncalled, so React runs it once and the key lasts as long as the
  // window. Saving as planned and issuing share it, and a second try after a failure repeats the
  // same key rather than looking like a new request.
  const [chave] = useState(novaChaveDeIdempotencia)
  // Frozen at mount, because editar compares against it to find what changed; recomputing it from
  // a refreshed fatura would distort that comparison. A new invoice starts in the current month,
  // e.g. '2025-03-14' gives '2025-03'.
  const [inicial] = useState(() =>
    rascunhoDe(fatura ?? { competencia: hoje.slice(0, 7), empresaId: empresaDoQueSeLanca }),
  )
  const [form, setForm] = useState(inicial)
  const [motivo, setMotivo] = useState('')
  // Spreads the form of the current render, so two calls in one event would lose the first. Fields
  // that change together must go in a single call, as escolherContrato does.
  const mudar = (campos: Partial<RascunhoDaFatura>) => setForm({ ...form, ...campos })
  // Holds the reason why the invoice may not be edited freely, and is falsy when there is none. It
  // feeds both the notice at the top and the field locks.
  const mesFechado = podeMexerNoFaturamento({ ...useTravas(), acao: 'editar', fatura }).motivo
  // Locks a field only when three things hold: there is a reason, the invoice already exists, and
  // the field touches its month. On a new invoice nothing is locked by this.
  const travado = (campo: CampoDaFatura) => !!mesFechado && !!fatura && mexeNoMesDaFatura(fatura, campo)
  const gravado = contratos.find(({ id }) => id === form.contratoId)
  // An existing invoice keeps its stored additional flag; for a new one the flag follows the
  // answer in cobra. The contract checks below need it, since a contract that passed to another
  // client is judged differently for an extra charge.
  const deQuem = { ...form, adicional: fatura ? fatura.adicional : form.cobra === 'a-mais' }
  // gravado is the contract from the list, while contrato is that contract as it applies to this
  // draft. The window shows and calculates with the second, but the refusal check uses the first.
  // Both are undefined while no contract is chosen.
  const contrato = gravado && contratoDaFatura(gravado, deQuem)
  const postosDoCliente = postos.filter(({ clienteId }) => clienteId === form.clienteId)
  // These two are kept out of campos because they are not sent as plain fields: creation passes
  // contratoId separately and translates cobra with respostaDoQueCobra. It also means that editar
  // cannot change the contract link.
  const { contratoId, cobra, ...campos } = form
  const mes = useMesDoContrato(contrato, form)
  const semDizer = { ...campos, contratoId, id: '', status: 'Prevista' } as const
  // Asked only for a new invoice with a contract and a positive value. The result doubles as the
  // error text for cobra while no answer is given, and decides between the two cards and the
  // simple tick box.
  const duvida = !fatura && contrato && campos.valorCentavos > 0 && duvidaDoQueCobra(semDizer, mes.valorCentavos)

  // De quem o contrato já foi, ainda se cobra por ele o que ficou por cobrar.
  const possiveis = contratos
    .map(um => contratoDaFatura(um, { ...form, adicional: true }))
    .filter(um => !form.clienteId || um.clienteId === form.clienteId)
  function escolherContrato(id: string) {
    // Choosing a contract also sets the client and, if it has one, the company. With "sem
    // contrato" nothing is found, so the client stays as it was and the empty company falls back
    // to the one in the form.
    const { clienteId = form.clienteId, empresaId = '' } = possiveis.find(um => um.id === id) ?? {}
    const escolhido = contratos.find(um => um.id === id)
    // Tests the stored contract as an ordinary charge, since form carries no additional flag. If
    // that is refused for this client, only an extra charge is possible and cobra is preset to
    // 'a-mais'. Deductions are cleared in the same update because they belonged to the previous
    // contract.
    const soAMais = !!escolhido && !!recusaDeOutroCliente(escolhido, { ...form, clienteId })
    mudar({
      contratoId: id,
      clienteId,
      // Por outra, o servidor recusa-a.
      empresaId: empresaId || form.empresaId,
      cobra: soAMais ? 'a-mais' : '',
      deducoesInss: undefined,
    })
  }

  // Numa que já existe, o que falta desde a importação não impede de corrigir o resto: o servidor confere o que mudou.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...(!fatura && errosDaFatura(form)),
    contratoId: !fatura && gravado && recusaDeOutroCliente(gravado, deQuem),
    cobra: !cobra && duvida,
    motivo: fatura && !faturaPrevista(fatura) && recusaDoMotivo(motivo),
  }))

  // Creates the invoice without issuing it. With errors it returns undefined and sends nothing;
  // otherwise it returns the server's text for the window to use. An empty contratoId goes as
  // undefined, so no contract is linked by ''.
  async function guardarPrevista() {
    if (cobrarErros()) return
    return (
      await acaoDaFatura({
        acao: 'criar-prevista',
        chave,
        campos,
        contratoId: contratoId || undefined,
        ...respostaDoQueCobra(cobra),
      })
    ).texto
  }

  // Sends the description as typed in corpo, while the second argument carries a copy prefixed
  // with the client's name. The prefix must not slip into corpo, or it would become part of the
  // invoice.
  async function emitirAgora() {
    if (cobrarErros()) return
    const corpo = { ...campos, status: 'Emitida' as const, contratoId: contratoId || undefined }
    await emitir(
      { tipo: 'avulsa', corpo, idempotencia: chave, ...respostaDoQueCobra(cobra) },
      { ...campos, descricao: `${nomeDoCliente(form.clienteId)} — ${form.descricao}` },
    )
    return undefined
  }

  // Sends a partial change, so a field missing since import does not get in the way of correcting
  // another. If only the due date moved, soOQueMudou holds just dataVencimento.
  async function editar(faturaId: string) {
    if (cobrarErros()) return
    // Strict comparison works by value for text and numbers but by reference for deducoesInss, so
    // an edited deductions object counts as changed even if its contents end up the same.
    const mudados = Object.entries(campos).filter(([campo, valor]) => valor !== inicial[campo as keyof typeof campos])
    // A removed deduction is undefined in the draft; turning it into null keeps it in the request
    // as an explicit clearing instead of a key that serialising would drop.
    const soOQueMudou = Object.fromEntries(mudados.map(([campo, valor]) => [campo, valor ?? null]))
    return (await acaoDaFatura({ acao: 'editar', faturaId, campos: soOQueMudou, motivo })).texto
  }

  // The contract can be picked only while creating. An invoice that already has one keeps its
  // client locked, closed month or not. Changing the client clears contract, posto, answer and
  // deductions together, because the postos offered are filtered by client and the others depend
  // on the contract.
  return (
    <JanelaDeAcaoDaFatura
      size="lg"
      title={fatura ? `Corrigir a fatura ${fatura.numero || 'prevista'}` : 'Nova fatura avulsa'}
      aoFechar={aoFechar}
      principal={
        fatura
          ? { rotulo: 'Salvar', oQueSeFazia: 'a correção', fazer: () => editar(fatura.id) }
          : { rotulo: 'Emitir', oQueSeFazia: 'a emissão', fazer: emitirAgora }
      }
      outro={!fatura && { rotulo: 'Guardar como prevista', oQueSeFazia: 'a fatura', fazer: guardarPrevista }}
    >
      {mesFechado && (
        <Aviso>{mesFechado} Ainda se corrigem a descrição, o vencimento e a observação, com o motivo.</Aviso>
      )}
      <GradeDoFormulario>
        <Escolha
          rotulo="Cliente"
          erro={erros.clienteId}
          valor={form.clienteId}
          opcoes={clientes}
          semOpcoes={SEM_CADASTRO.cliente}
          travada={!!fatura?.contratoId || travado('clienteId')}
          escolher={clienteId => mudar({ clienteId, contratoId: '', postoId: '', cobra: '', deducoesInss: undefined })}
        />
        <Escolha
          rotulo="Empresa que emite"
          erro={erros.empresaId}
          valor={form.empresaId}
          opcoes={empresas}
          semOpcoes={SEM_CADASTRO.empresa}
          travada={travado('empresaId')}
          escolher={empresaId => mudar({ empresaId })}
        />
        <CampoForm label="Descrição" required error={erros.descricao} className={CAMPO_INTEIRO}>
          <CampoTexto maxLength={300} value={form.descricao} aoMudar={descricao => mudar({ descricao })} />
        </CampoForm>
        <CampoForm label="Valor" required error={erros.valorCentavos}>
          <CampoDinheiro
            valueCents={form.valorCentavos}
            disabled={travado('valorCentavos')}
            aoMudar={valorCentavos => mudar({ valorCentavos })}
          />
        </CampoForm>
        <CampoForm label="Vencimento" required error={erros.dataVencimento}>
          <CampoData value={form.dataVencimento} aoMudar={dataVencimento => mudar({ dataVencimento })} />
        </CampoForm>
        <CampoForm label="Competência" required error={erros.competencia}>
          <CampoMes
            valor={form.competencia}
            disabled={travado('competencia')}
            aoMudar={competencia => mudar({ competencia })}
          />
        </CampoForm>
        <Escolha
          rotulo="Posto"
          vazio="Nenhum"
          valor={form.postoId}
          opcoes={postosDoCliente}
          travada={travado('postoId')}
          escolher={postoId => mudar({ postoId })}
        />
        <CampoForm label="Centro de custo">
          <SeletorDeCentro
            value={form.centroCustoId}
            disabled={travado('centroCustoId')}
            aoMudar={centroCustoId => mudar({ centroCustoId })}
          />
        </CampoForm>
        <CampoForm label="Categoria">
          <SeletorDeCategoria
            natureza="entrada"
            vazio="Sem categoria"
            value={form.categoriaId}
            disabled={travado('categoriaId')}
            aoMudar={categoriaId => mudar({ categoriaId })}
          />
        </CampoForm>
      </GradeDoFormulario>
      {!fatura && (
        <Escolha
          rotulo="Contrato (opcional)"
          erro={erros.contratoId || (semContratos && mensagemDeErro(semContratos, 'ler os contratos'))}
          vazio="— sem contrato —"
          dica="Com contrato, a fatura sai com as retenções configuradas no contrato (INSS, PIS/COFINS/CSLL, IRRF, ISS) — as mesmas da fatura mensal."
          valor={contratoId}
          opcoes={opcoesDeContrato(possiveis)}
          escolher={escolherContrato}
        />
      )}
      {contrato && (
        <fieldset disabled={travado('deducoesInss')} className="flex min-w-0 flex-col gap-4">
          <BlocoDoContratoNaAvulsa contrato={contrato} form={form} mudar={mudar} postosDoCliente={postosDoCliente} />
        </fieldset>
      )}
      {contrato &&
        !fatura &&
        (duvida ? (
          <EscolhaDoQueCobra
            mes={mes}
            valor={cobra}
            aoMudar={escolhida => mudar({ cobra: escolhida })}
            error={erros.cobra}
          />
        ) : (
          <CaixaDoAdicional mes={mes} form={form} mudar={mudar} />
        ))}
      <CampoForm label="Observação" hint="Interna: o cliente não a vê.">
        <CaixaDeTexto rows={2} maxLength={2000} value={form.observacao} aoMudar={observacao => mudar({ observacao })} />
      </CampoForm>
      {fatura && !faturaPrevista(fatura) && (
        <CampoForm
          label="Motivo da correção"
          required
          error={erros.motivo}
          hint="A fatura já foi emitida: o motivo fica no histórico dela."
        >
          <CampoTexto maxLength={500} value={motivo} aoMudar={setMotivo} />
        </CampoForm>
      )}
      {fatura && <HistoricoDoLancamento lancamento={fatura} />}
      {janelaDaTriagem}
    </JanelaDeAcaoDaFatura>
  )
}
