/*
 * Creates or edits a contract in one window. The form is compared with the contract as it stood at
 * opening, and a change of price, client, company or suspension makes the window ask from when it
 * holds. That answer feeds the preview of what is left to bill and is saved with the fields. The
 * main button validates, then either saves directly or, when the new status ends or revives the
 * contract, opens the closing window and lends it the save function. Users without billing rights
 * see and update just the operational part.
 */
import { passouAOutro, SEMPRE } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import { SECOES_DO_PLANO, SecoesDoPlano } from '@/campo/plano/SecoesDoPlano'
import { type Dia, ehDiaIso, mesAnterior } from '@/data/calendario/dias'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { protegerCamposTravados } from '@/data/contador/gravacaoComATrava'
import { recusaDaTrava } from '@/data/contador/recusaDaTrava'
import { useTravaDosCampos } from '@/data/contador/useTravaDosCampos'
import type { ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { naData } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { erroDoDesdeQuando, type RespostaDesdeQuando } from '@/data/ui/formulario/respostaDesdeQuando'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { cuidaDoFaturamento } from '../../direitos'
import type { Contrato } from '../../tipos'
import { atoDaSituacao, avisoDoFimRegistrado, contratoSeVoltarAtras } from '../contratoSituacao'
import { FaltaCobrar } from '../FaltaCobrar'
import { JanelaDoEncerramento } from '../ficha/JanelaDoEncerramento'
import { avisoDoMesEmParte, comAMudanca } from '../mesCobrado'
import { termosPorConferir } from '../termosQueContinuam'
import type { CadastrosDosContratos } from '../useContratos'
import { desdeQuandoOValorMuda, valorReajustadoDoMes } from '../valorDoMes'
import { doClienteAnterior, SAI_AO_SALVAR, semOClienteAnterior } from './doClienteAnterior'
import {
  abrirContrato,
  camposDoContrato,
  type ErrosDoContrato,
  errosDoContrato,
  type PropsDaSecao,
} from './formularioDoContrato'
import { conciliarLocais } from './locais'
import { PostosDoSuspenso } from './PostosDoSuspenso'
import { SecaoDaOperacao } from './SecaoDaOperacao'
import { SecaoDasRetencoes } from './SecaoDasRetencoes'
import { SecaoDoMaterial } from './SecaoDoMaterial'
import { SecaoDosLocais } from './SecaoDosLocais'
import { atualizarContrato, criarContrato } from './salvarContrato'
import { SecaoDoFaturamento, SecaoDosTermos } from './secoesDosTermos'

const SEM_EMPRESA =
  'Escolha qual empresa do grupo executa este contrato — é ela que fatura, e é dela que os postos deste contrato vão herdar.'

/** O que o contrato valia até ao mês de que o valor novo vale; nada, se ainda não há dia que se cobre por ele. */
function valorQueEra(aberto: Contrato, valorNovo: number, desde: Dia, hoje: Dia): string | false {
  // A missing start counts as already begun; a start of today does not.
  const jaComecara = (aberto.vigenciaInicio ?? '') < hoje
  // A stored price of 0 is passed as null, as no earlier price at all.
  if (!jaComecara || !passouAOutro(aberto.valorMensalCentavos || null, valorNovo)) return false
  // Taken from the month before the new price begins: for 2026-06-01 it reads the price of
  // 2026-05, with adjustments included.
  const { valorCentavos } = valorReajustadoDoMes(aberto, mesAnterior(desde.slice(0, 7)))
  return `${formatarCentavos(valorCentavos)} por mês`
}

/** Suspenso, ou de volta: o mês em que não descansou cobra-se, e o outro não. O fim, di-lo a vigência. */
const situacaoQueEra = ({ status = 'Ativo' }: Contrato, nova: Contrato['status']): string | false =>
  status !== nova && nova !== 'Encerrado' && [status, nova].includes('Suspenso') && `contrato ${status.toLowerCase()}`

/** O cliente e a empresa que o formulário troca, como se liam. */
function quemEram(
  aberto: Contrato,
  { clienteId, empresaId }: Pick<Contrato, 'clienteId' | 'empresaId'>,
  { clientes, empresas }: Pick<CadastrosDosContratos, 'clientes' | 'empresas'>,
): string {
  // A client or company no longer in the register still has to be mentioned, so it gets a generic
  // name.
  const nomeEm = (cadastro: readonly { id: string; nome: string }[], id: string | undefined) =>
    cadastro.find(um => um.id === id)?.nome ?? 'o anterior'
  // Empty when neither party changed, and the window uses that emptiness as "no change".
  return [
    passouAOutro(aberto.clienteId, clienteId) && nomeEm(clientes, aberto.clienteId),
    passouAOutro(aberto.empresaId, empresaId) && nomeEm(empresas, aberto.empresaId),
  ]
    .filter(Boolean)
    .join(', ')
}

interface Props {
  /** Nulo para criar um. */
  contrato: Contrato | null
  cadastros: CadastrosDosContratos
  aoFechar: () => void
}

export function JanelaDoContrato({ contrato, cadastros, aoFechar }: Props) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const hoje = useHoje()
  const primeiroDoMes = `${hoje.slice(0, 7)}-01`
  const { empresaDoQueComeca } = useEmpresa()
  const { clientes, empresas, postos, contratos } = cadastros
  // Fixed at the first render. A new contract gets its id before it is saved, because the write
  // and the closing window must refer to the same document, and a second attempt must not produce
  // another one.
  const [id] = useState(() => contrato?.id ?? novoDocumento('contratos').id)
  const encerramentos = cadastros.encerramentos.filter(({ contratoId }) => contratoId === id)
  // Which closing window is open, if any.
  const [fim, setFim] = useState<'concluido' | 'revertido' | null>(null)
  // A company without the flag counts as active.
  const ativas = empresas.filter(({ ativo }) => ativo !== false)
  // Governs three things together: which sections appear, whether the form is validated, and which
  // fields an update sends.
  const comTermos = !!ator && cuidaDoFaturamento(ator)
  // Frozen at opening. If the contract prop is refreshed meanwhile, the differences below are
  // still measured against what the user started from.
  const [aberto] = useState(contrato)
  // A new contract starts with nothing but the suggested company.
  const [guardado] = useState(aberto ?? { empresaId: empresaDoQueComeca })
  // The client as of today, which can differ from the stored one when a handover is recorded for
  // another date.
  const deHoje = aberto ? naData(aberto, hoje).clienteId : undefined
  // Kept as state because it depends on the chosen client: changing the client computes it again,
  // while other edits leave it alone.
  const [conciliacao, setConciliacao] = useState(() =>
    conciliarLocais(abrirContrato(guardado), postos, contrato?.id, deHoje),
  )
  // The draft opens with the reconciled addresses already in place.
  const rascunho = useRascunho(() => ({ ...abrirContrato(guardado), enderecos: conciliacao.enderecos }))
  const trava = useTravaDosCampos('contratos', null, contrato)
  const { form } = rascunho
  // Null means the user has not answered yet, which is different from accepting the default.
  const [respondido, setDesdeQuando] = useState<RespostaDesdeQuando>(null)
  const deQuemEra = aberto ? quemEram(aberto, form, cadastros) : ''
  const doValor = aberto ? desdeQuandoOValorMuda(aberto, hoje) : primeiroDoMes
  const situacaoEra = !!aberto && situacaoQueEra(aberto, form.status)
  // A price change alone has a sensible default day. A change of client, company or suspension has
  // none, so it stays null until the user answers, and validation asks for it.
  const desdeQuando = respondido ?? (deQuemEra || situacaoEra ? null : doValor)
  // Calculations need an actual day, so an answer that isn't one falls back to the default day.
  const desde = ehDiaIso(desdeQuando) ? desdeQuando : doValor
  const porConferir = !aberto && termosPorConferir(form, cadastros, hoje)
  // "Desde sempre" corrects a mistake and is no handover, so nothing is treated as left behind by
  // a former client.
  const passou = !!aberto && passouAOutro(aberto.clienteId, form.clienteId) && desdeQuando !== SEMPRE
  // Drives both the notes on what will go and the removal at saving, so the two stay in agreement.
  const sai = passou ? doClienteAnterior(form, rascunho.salvo) : null
  // Depends on the chosen day: moving it to another month can change the old price shown.
  const valorEra = !!aberto && valorQueEra(aberto, form.valorMensalCentavos, desde, hoje)
  const suspenso = form.status === 'Suspenso'
  // Without billing rights no closing or reopening can be started from here.
  const ato = comTermos && atoDaSituacao(aberto?.status, form.status, encerramentos)
  // Left out when the closing window is about to open or the status is already 'Encerrado'.
  const fimRegistrado =
    !!aberto && !ato && form.status !== 'Encerrado' && avisoDoFimRegistrado(aberto, form, encerramentos)
  // Lists what the changed fields used to be. Non-empty, it shows the question of when, makes the
  // answer compulsory and lets the date be saved.
  const eram = [deQuemEra, valorEra, situacaoEra].filter(Boolean).join(', ')
  // Previews the contract after saving, for the unbilled months and for the closing window. Price,
  // parties and suspension enter from the chosen day, while the term's dates simply replace the
  // old ones, as they carry no starting day of their own.
  const ficara = (era: Contrato): Contrato => ({
    ...comAMudanca(
      era,
      {
        valorMensalCentavos: form.valorMensalCentavos,
        // Sem se dizer desde quando, não se sabe que meses são de quem.
        ...(deQuemEra && desdeQuando && { clienteId: form.clienteId, empresaId: form.empresaId || undefined }),
        ...(situacaoEra && desdeQuando && { status: form.status }),
      },
      desdeQuando === SEMPRE ? SEMPRE : desde,
      hoje,
    ),
    vigenciaInicio: form.vigenciaInicio,
    vigenciaFim: form.vigenciaFim,
  })
  // Without the terms on screen nothing is validated, as the user could neither see nor correct
  // the errors. The company is required only when more than one active company leaves a real
  // choice.
  const { erros, cobrarErros } = useErrosDoFormulario((): ErrosDoContrato & { desdeQuando?: string | false } =>
    comTermos
      ? {
          empresaId: ativas.length > 1 && !form.empresaId && SEM_EMPRESA,
          desdeQuando: !!eram && erroDoDesdeQuando(desdeQuando),
          ...errosDoContrato(form, aberto, encerramentos),
        }
      : {},
  )
  const secao: PropsDaSecao = {
    form,
    erros,
    // Merges into the latest draft rather than the rendered one, so two changes in a row don't
    // undo each other.
    mudar: mudanca => rascunho.mudar(atual => ({ ...atual, ...mudanca })),
  }

  function trocarCliente(clienteId: string) {
    // Reconciles with the new client, not yet in the form, and then stores client and addresses in
    // one change so they never disagree.
    const nova = conciliarLocais({ ...form, clienteId }, postos, contrato?.id, deHoje)
    setConciliacao(nova)
    secao.mudar({ clienteId, enderecos: nova.enderecos })
  }

  // Serves the main button with no arguments and the closing window as its save function. The
  // extra batch items go along to whichever write runs.
  async function salvar(...junto: ItemDoLote[]) {
    // Corrigido o cliente, os postos do que lá estava por engano não são deste contrato.
    const { enderecos } = deQuemEra && desdeQuando === SEMPRE ? conciliarLocais(form, postos, contrato?.id) : form
    // The former client's data is removed first, and the addresses are set last so that the
    // reconciled ones win.
    const ficam = { ...(sai ? semOClienteAnterior(form, sai) : form), enderecos }
    // Signed with the user's name, or the e-mail when there is no name.
    const campos = camposDoContrato(ficam, guardado, ator?.nome || ator?.email || '', agoraEmISO())
    // O formulário completa a regra com os padrões: nos campos do contador, isso passaria por tentativa de mudá-los.
    if (trava.ligada)
      Object.assign(
        campos,
        protegerCamposTravados({ colecao: 'contratos', doc: null, modo: 'atualizar', antes: contrato, dados: campos })
          .dados,
      )
    // These three are all that an update sends for a user without billing rights, so terms that
    // user never saw aren't rewritten.
    const { funcoes, material, planoOperacional } = campos
    // The starting day is sent only if something dated changed and an answer exists; a plain edit
    // saves without one.
    const comData = eram && desdeQuando ? { valeDesde: desdeQuando } : null
    const gravacao = aberto
      ? atualizarContrato(
          aberto,
          comTermos ? { ...campos, ...comData } : { funcoes, material, planoOperacional },
          junto,
        )
      : criarContrato(campos, contratos, { id, junto })
    // A refusal by the lock is turned into a readable message. It is thrown again because
    // returning normally would report success.
    await gravacao.catch(erro => {
      const recusada = { oQue: 'salvar o contrato', colecao: 'contratos', antes: contrato, depois: campos }
      throw new Error(recusaDaTrava(erro, recusada))
    })
    return contrato ? 'Contrato atualizado!' : 'Contrato cadastrado!'
  }

  // The billing e-mail is corrected in another section, so its error is split off and each alert
  // points to the section where the field is.
  const { faturamentoEmail: erroNoFaturamento, ...errosNosTermos } = erros
  const daOperacao = { id: 'operacao', titulo: 'Parâmetros da operação' }
  const doServico = [{ id: 'material', titulo: 'Material' }, ...SECOES_DO_PLANO]
  // Must match the conditions in the markup below: a section listed here but not drawn would be an
  // entry leading nowhere.
  const secoes = comTermos
    ? [
        { id: 'termos', titulo: 'O contrato', alerta: !!primeiroErro(errosNosTermos) },
        daOperacao,
        { id: 'locais', titulo: 'Locais do serviço' },
        ...doServico,
        { id: 'faturamento', titulo: 'Faturamento', alerta: !!erroNoFaturamento },
        { id: 'retencoes', titulo: 'Retenções' },
      ]
    : [daOperacao, ...doServico]
  return (
    <FormularioEmJanela
      tipo={contrato ? 'Contrato' : undefined}
      titulo={contrato?.numero ?? 'Novo contrato'}
      alterada={rascunho.alterado}
      aoFechar={aoFechar}
      secoes={secoes}
      principal={{
        rotulo: contrato ? 'Salvar' : 'Cadastrar contrato',
        gravando,
        aoClicar: async () => {
          // Errors stop everything, including the closing window.
          if (cobrarErros()) return
          // Reviving a contract restores its end date in the form before the window opens, or
          // empties it if there is none to restore.
          if (ato === 'revertido')
            secao.mudar({ vigenciaFim: contratoSeVoltarAtras(form, encerramentos).vigenciaFim ?? '' })
          // With a closing or reopening, nothing is written yet: the window opened here receives
          // the save function and closes the form after saving. Cancelling it returns to the form
          // with the edits kept. In the plain case the form closes only if the write succeeded, so
          // a failure doesn't lose what was typed.
          if (ato) setFim(ato)
          else if (await gravar(() => salvar())) aoFechar()
        },
      }}
    >
      {comTermos && (
        <SecaoDosTermos
          {...secao}
          clientes={clientes}
          empresas={empresas}
          trocarCliente={trocarCliente}
          ondeMudou={
            ((deQuemEra || !aberto) && 'partes') || ((situacaoEra || suspenso) && !valorEra && 'situacao') || 'valor'
          }
          mudanca={
            <>
              {porConferir && <NotaDoFormulario className={CAMPO_INTEIRO}>{porConferir}</NotaDoFormulario>}
              {eram && (
                <DesdeQuando
                  valor={desdeQuando}
                  aoMudar={setDesdeQuando}
                  valia={eram}
                  porMes
                  error={erros.desdeQuando}
                  className={CAMPO_INTEIRO}
                />
              )}
              {valorEra && desdeQuando === primeiroDoMes && (
                <NotaDoFormulario className={CAMPO_INTEIRO}>
                  {mesBr(hoje.slice(0, 7))} cobra-se todo pelo valor novo. Se ele só vale de um dia do meio do mês,
                  escolha o mês seguinte, e cobre a diferença desses dias como faturamento adicional.
                </NotaDoFormulario>
              )}
              {situacaoEra && ehDiaIso(desdeQuando) && (
                <NotaDoFormulario className={CAMPO_INTEIRO}>
                  {avisoDoMesEmParte(form.status, desdeQuando)}
                </NotaDoFormulario>
              )}
              {aberto && (
                <FaltaCobrar
                  antes={aberto}
                  depois={ficara(aberto)}
                  encerramentos={encerramentos}
                  className={CAMPO_INTEIRO}
                />
              )}
              {fimRegistrado && (
                <NotaDoFormulario tom="atencao" className={CAMPO_INTEIRO}>
                  {fimRegistrado}
                </NotaDoFormulario>
              )}
              {aberto && suspenso && (
                <PostosDoSuspenso contrato={aberto} contratos={contratos} postos={postos} className={CAMPO_INTEIRO} />
              )}
            </>
          }
        />
      )}
      <SecaoDaOperacao {...secao} />
      {comTermos && (
        <SecaoDosLocais {...secao} id={contrato?.id} contratos={contratos} postos={postos} conciliacao={conciliacao} />
      )}
      <SecaoDoMaterial {...secao} />
      <SecoesDoPlano
        plano={form.plano}
        mudar={mudanca => secao.mudar({ plano: { ...form.plano, ...mudanca } })}
        notaDoContato={contato => sai?.contato(contato) && SAI_AO_SALVAR}
      />
      {comTermos && (
        <>
          <SecaoDoFaturamento {...secao} clientes={clientes} sai={sai} />
          <SecaoDasRetencoes
            {...secao}
            trava={trava}
            comecou={aberto?.vigenciaInicio}
            cliente={clientes.find(({ id }) => id === form.clienteId)}
          />
        </>
      )}
      {fim && (
        <JanelaDoEncerramento
          contrato={{ ...(aberto ? ficara(aberto) : { ...form, numero: '' }), id }}
          encerramentos={encerramentos}
          tipo={fim}
          aoFechar={() => setFim(null)}
          noFormulario={{ era: aberto, gravar: salvar, aoGravar: aoFechar }}
        />
      )}
    </FormularioEmJanela>
  )
}
