/*
 * Renders the dialog for one action on an asset and records the outcome as an event. One form
 * state holds the answers, and both the action and the chosen destination decide which fields
 * appear. On confirm, the checks run first, then pedidoDeEvento turns the form into a request, and
 * registrar passes it to registrarNaLinhaDoTempo together with the asset, its events and the open
 * order. The asset's state key is taken on opening and compared again before and after the wait
 * for reads, so a request filled in against an older state is refused.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useAuth } from '@/sessao/contexto'
import { podeLerFichaCompleta } from '@/sessao/permissoes/direitos'
import { deOndeSaiuParaConserto } from '../../bens/fichaDerivada'
import { pedeFotoDoMomento } from '../../bens/fotoDoMomento'
import { chaveDoEstadoDoBem, MUDOU_ENTRETANTO } from '../../bens/ondeEstaOBem'
import { condicoesDoBem, motivosDaBaixa } from '../../bens/vocabulario'
import { CapturaDeAssinatura } from '../../comprovar/CapturaDeAssinatura'
import { quemRecebeNoDia } from '../../comprovar/lerQuemRecebe'
import { PassoDeConfirmacao } from '../../comprovar/PassoDeConfirmacao'
import { oQueSeAssina } from '../../comprovar/termo'
import { useMarcaDaEmpresa } from '../../dados/useMarcaDaEmpresa'
import { pedeRostoDoAutor, pedeRostoNaEntrega } from '../../saldos/comprovacao'
import type { Ativo, EventoDoAtivo, OrdemDeManutencao } from '../../tipos'
import { regrasDoPatrimonio } from '../regrasDoPatrimonio'
import { aindaRecebe } from '../semEndereco'
import type { Acervo } from '../useAcervo'
import { ACOES_DA_FICHA, type AcaoDaFicha } from './acoesDaFicha'
import {
  destinosDaAcao,
  errosDaAcao,
  type FormularioDaFicha,
  formularioDaFicha,
  pedeACondicao,
  pedidoDeEvento,
} from './pedidoDeEvento'
import { fraseDaFalha, jaSaiuDoConserto, registrarNaLinhaDoTempo } from './registrarNaLinhaDoTempo'

/**
 * Shown when a write-off needs the author's face and passo is still null. Any passo lifts this
 * check, whatever its result.
 */
const FALTA_O_ROSTO =
  'A empresa pede que você confirme pelo rosto antes de dar baixa (sem câmera ou sem cadastro, a janela deixa seguir com o motivo).'
const FALTA_A_FOTO =
  'Este tipo de bem pede a foto do momento. Toque em “Tirar a foto de comprovação” (sem câmera, a janela deixa seguir com o motivo).'
/**
 * Serves two moments: the click on the main button, and the check repeated inside registrar once
 * the reads are done.
 */
const JA_MUDOU = `${MUDOU_ENTRETANTO} Feche e veja a linha do tempo.`

interface Props {
  acao: AcaoDaFicha
  ativo: Ativo
  /**
   * Not read in this dialog, only handed on to registrarNaLinhaDoTempo with the request.
   */
  ordemAberta: OrdemDeManutencao | null
  /** O que já aconteceu ao bem. */
  eventos: readonly EventoDoAtivo[]
  acervo: Acervo
  aoFechar: () => void
}

/** Uma ação sobre um bem: o que se pergunta depende dela. */
export function JanelaDaAcao({ acao, ativo, ordemAberta, eventos, acervo, aoFechar }: Props) {
  const { ator, role, permissoes, isSuperAdmin } = useAuth()
  const avisar = useToast()
  const marcaDe = useMarcaDaEmpresa()
  const { config, pessoas, fichas, postosAbertos, postoPorId } = acervo
  // When true, the list of destinations is emptied, so no chooser appears. For
  // 'manutencao-retorno' the form then starts with destinoTipo '' and the request carries a null
  // destino.
  const jaSaiu = jaSaiuDoConserto(ACOES_DA_FICHA[acao].tipo, ativo)
  const deOndeSaiu = deOndeSaiuParaConserto(eventos)
  // Decides whether "De onde saiu" is on offer. With no known origin, or one that no longer
  // receives, this is false and a return from repair starts at 'almoxarifado' instead.
  const voltaAOndeSaiu = jaSaiu || (!!deOndeSaiu && aindaRecebe(deOndeSaiu, acervo.quemTemBens))
  // The initializer runs once, on mount. If voltaAOndeSaiu changes later, the options follow it
  // but the destination already in the form stays, and so do the other answers.
  const [form, setForm] = useState(() => formularioDaFicha(acao, voltaAOndeSaiu))
  // Kept without a setter because it must stay as it was on opening: it is the reference for
  // spotting a change made meanwhile.
  const [estadoAoAbrir] = useState(() => chaveDoEstadoDoBem(ativo))
  const [falta, setFalta] = useState('')
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha })
  // The callback closes over the current form, so the messages are worked out from the answers of
  // this render.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaAcao(acao, ativo, form))

  const regras = regrasDoPatrimonio(config)
  const entrega = acao === 'entrega'
  const { passo, assinatura, destinoTipo } = form
  // The form stores only ids. The person and the post are looked up here on each render, and stay
  // null until an id matches.
  const pessoa = pessoas.find(({ id }) => id === form.pessoaId) ?? null
  const posto = postoPorId.get(form.postoId) ?? null
  // O termo leva o CPF, que só a ficha inteira tem.
  const { data: ficha } = useDoc(
    podeLerFichaCompleta(role, permissoes, isSuperAdmin) ? 'funcionarios' : 'funcionarios_quadro',
    entrega ? form.pessoaId : null,
  )

  // Only a write-off asks for the face of whoever records it. In a delivery the face is that of
  // the receiver, so the two cases never overlap.
  const rostoDoAutor = acao === 'baixa' && pedeRostoDoAutor(regras)
  const pedeRosto = rostoDoAutor || (entrega && pedeRostoNaEntrega(regras))
  // Depends on the asset as well as on the rules, and only where it changes hands: delivery and
  // return.
  const pedeFoto = (entrega || acao === 'devolucao') && pedeFotoDoMomento(ativo, regras)
  // Merges a few fields into the latest form, so two changes in a row do not overwrite each other.
  // It also clears the notice, which spoke of the earlier answers; code that wants a notice after
  // a change must call setFalta after mudar, not before.
  const mudar = (campos: Partial<FormularioDaFicha>) => {
    setFalta('')
    setForm(atual => ({ ...atual, ...campos }))
  }

  // O que volta do conserto conclui a ordem dele.
  const dasOrdens = acao === 'manutencao-retorno' ? acervo.leituraDasOrdens : estadoDasLeituras()
  // Takes the request already built, so the answers are those of the click, while the asset's
  // state is compared again when this body runs. For actions other than 'manutencao-retorno' there
  // is no order list to wait for.
  const registrar = useDepoisDeLer(dasOrdens, async (pedido: ReturnType<typeof pedidoDeEvento>) => {
    // Enquanto se esperava por elas, um colega pode ter mexido no bem.
    recusarSe(chaveDoEstadoDoBem(ativo) !== estadoAoAbrir && JA_MUDOU)
    // Sem sinal, a ficha inteira pode não estar no aparelho.
    const daPessoa = entrega && (ficha ?? fichas.find(({ id }) => id === form.pessoaId))
    // Outside a delivery daPessoa is false, so this is null and no company id reaches marcaDe.
    const quemRecebe = daPessoa ? quemRecebeNoDia(daPessoa, hoje()) : null
    // clienteDoPosto has three cases: the client's id for a post that has one, null for a post
    // without one, and undefined when the destination is not a post at all.
    await registrarNaLinhaDoTempo(pedido, {
      ativo,
      eventos,
      ordemAberta,
      config,
      marca: marcaDe(quemRecebe?.empresaId),
      avisar,
      autor: ator,
      clienteDoPosto: destinoTipo === 'posto' ? posto?.clienteId || null : undefined,
      pessoa: quemRecebe,
    })
    return ''
  })

  // The checks go from the one no answer can mend to the most specific: changed asset, field
  // errors, face or photo, signature. The first that fails ends the attempt, so at most one notice
  // is shown and nothing is sent.
  async function confirmarEventoDoBem() {
    if (chaveDoEstadoDoBem(ativo) !== estadoAoAbrir) return setFalta(JA_MUDOU)
    if (cobrarErros()) return
    // A delivery that asks only for the face is not stopped here. Without passo, bastaORosto below
    // is false and the delivery falls through to the signature.
    if ((rostoDoAutor || pedeFoto) && !passo) return setFalta(rostoDoAutor ? FALTA_O_ROSTO : FALTA_A_FOTO)
    // A matching face replaces the drawing unless the rule asks for both. With 'confere' and
    // 'rosto-e-desenho' this is false, so the signature is still required.
    const bastaORosto = passo?.confirmacao?.resultado === 'confere' && regras.assinaturaNaEntrega !== 'rosto-e-desenho'
    // The first click without a signature only opens the pad. form.assinando is still the value of
    // this render, false, so the notice is empty; on a second click it is true and the notice
    // names who must sign. setFalta comes last because mudar clears the notice.
    if (entrega && !bastaORosto && !assinatura) {
      mudar({ assinando: true })
      return setFalta(form.assinando ? `Falta a assinatura de ${pessoa?.nome ?? 'quem recebe'}.` : '')
    }
    const pedido = pedidoDeEvento(acao, form, { pessoa, posto })
    // Closes only when gravar yields something truthy; otherwise the dialog stays open with the
    // answers in place.
    if (await gravar(() => registrar(pedido))) aoFechar()
  }

  // Stays null until someone is chosen, since the text carries the receiver's name.
  const declaracao = entrega && pessoa ? oQueSeAssina(pessoa.nome, [ativo], regras) : null
  // Entries keep the order of the table, so the preselected destination comes first. The chooser
  // needs at least two: a delivery has only 'pessoa' and goes straight to the person picker.
  const destinos = jaSaiu ? [] : Object.entries(destinosDaAcao(acao, voltaAOndeSaiu))
  // Whose face or photo is expected: the author in a write-off, the receiver in a delivery, and
  // otherwise the current holder, who in a return is the one handing the asset back.
  const quemConfirma = rostoDoAutor
    ? { id: ator?.perfil?.funcionarioId, nome: ator?.nome ?? '' }
    : entrega
      ? { id: pessoa?.id, nome: pessoa?.nome ?? '' }
      : { id: ativo.posseId, nome: ativo.posseNome ?? '' }

  // Choosing another receiver also resets passo, assinatura and assinando, because proof given by
  // one person must not go out under another's name. When the face is asked for, the signature pad
  // gets no declaration, as the confirmation step already receives it.
  return (
    <Janela
      open
      title={ACOES_DA_FICHA[acao].rotulo}
      subtitulo={`${ativo.patrimonio} · ${ativo.categoria}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar', fazendo: 'Registrando…', gravando, aoClicar: confirmarEventoDoBem }}
    >
      <div className="flex flex-col gap-4">
        {destinos.length > 1 && (
          <CampoForm label="Para onde" error={erros.destinoTipo}>
            <Selecao
              value={destinoTipo}
              opcoes={destinos.map(([id, nome]) => ({ id, nome: nome! }))}
              aoEscolher={escolhido => mudar({ destinoTipo: escolhido as FormularioDaFicha['destinoTipo'] })}
            />
          </CampoForm>
        )}
        {entrega && (
          <CampoForm label="Quem recebe" required error={erros.pessoaId}>
            <SeletorPessoa
              rotulo="Quem recebe"
              opcoes={pessoas}
              valor={form.pessoaId}
              aoMudar={pessoaId => mudar({ pessoaId, passo: null, assinatura: null, assinando: false })}
            />
          </CampoForm>
        )}
        {destinoTipo === 'posto' && (
          <CampoForm label="Posto" required error={erros.postoId}>
            <Selecao
              buscar
              ordenar
              opcoes={postosAbertos}
              vazio="Escolha o posto"
              value={form.postoId}
              aoEscolher={postoId => mudar({ postoId })}
            />
          </CampoForm>
        )}
        {destinoTipo === 'terceiro' && <CamposDaAssistencia form={form} mudar={mudar} acervo={acervo} />}
        {acao === 'baixa' && (
          <CampoForm label="Motivo da baixa" required error={erros.motivo}>
            <Selecao
              value={form.motivo}
              vazio="Escolha…"
              opcoes={motivosDaBaixa}
              aoEscolher={motivo => mudar({ motivo })}
            />
          </CampoForm>
        )}
        {pedeACondicao(acao) && (
          <GradeDoFormulario>
            <CampoForm label="Como ficou">
              <Selecao value={form.condicao} opcoes={condicoesDoBem} aoEscolher={condicao => mudar({ condicao })} />
            </CampoForm>
            {acao !== 'devolucao' && (
              <CampoForm label={acao === 'preventiva' ? 'Quanto custou' : 'Quanto a assistência cobrou'}>
                <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
              </CampoForm>
            )}
          </GradeDoFormulario>
        )}
        <CampoForm label="Observação">
          <CaixaDeTexto
            value={form.observacao}
            aoMudar={observacao => mudar({ observacao })}
            maxLength={500}
            rows={2}
          />
        </CampoForm>
        <LinhaDeMarcar
          checked={form.retroativo}
          aoMudar={retroativo => mudar({ retroativo })}
          detalhe="Fica anotado que se registrou depois."
        >
          Aconteceu antes de hoje
        </LinhaDeMarcar>
        <PassoDeConfirmacao
          pedeRosto={pedeRosto}
          pedeFoto={pedeFoto}
          pessoa={quemConfirma}
          de={rostoDoAutor ? 'autor' : 'recebe'}
          declaracao={declaracao}
          valor={passo}
          aoMudar={novo => mudar({ passo: novo })}
          desativado={gravando}
        />
        {form.assinando && pessoa && (
          <CapturaDeAssinatura
            nomePadrao={pessoa.nome}
            nomeTravado
            obrigatoria
            declaracao={pedeRosto ? null : declaracao}
            valor={assinatura}
            aoMudar={nova => mudar({ assinatura: nova })}
          />
        )}
        {falta && (
          <Aviso gravidade="atencao" papel="alert">
            {falta}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}

interface PropsDaAssistencia {
  form: FormularioDaFicha
  /**
   * The same function as the dialog's, so typing here also clears its notice and keeps the fields
   * held elsewhere in the form.
   */
  mudar: (campos: Partial<FormularioDaFicha>) => void
  acervo: Pick<Acervo, 'config'>
}

/**
 * Appears only while the destination is 'terceiro'. None of these fields is required: a blank name
 * becomes 'Terceiro' in the request, and a blank defect takes the observation.
 */
function CamposDaAssistencia({ form, mudar, acervo }: PropsDaAssistencia) {
  // These are suggestions, not a closed list, so the name stays free text even with no config.
  // Picking one changes only terceiro; the phone shown beside it is not copied to the form.
  const assistencias = (acervo.config?.assistencias ?? []).map(({ nome, telefone }) => ({
    id: nome,
    nome,
    detalhe: telefone,
  }))
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Assistência">
          <BuscaComSugestoes
            rotulo="Assistência"
            placeholder="Nome da oficina…"
            classeDoCampo="campo"
            valor={form.terceiro}
            aoMudar={terceiro => mudar({ terceiro })}
            itens={assistencias}
          />
        </CampoForm>
        <CampoForm label="Telefone">
          <CampoTexto value={form.telefone} maxLength={40} aoMudar={telefone => mudar({ telefone })} />
        </CampoForm>
      </GradeDoFormulario>
      <CampoForm label="Defeito">
        <CampoTexto value={form.defeito} maxLength={300} aoMudar={defeito => mudar({ defeito })} />
      </CampoForm>
      <GradeDoFormulario minimo="10rem">
        <CampoForm label="Prometido para">
          <CampoData value={form.prazo} aoMudar={prazo => mudar({ prazo })} />
        </CampoForm>
        <CampoForm label="Orçamento">
          <CampoDinheiro
            valueCents={form.orcamentoCentavos}
            aoMudar={orcamentoCentavos => mudar({ orcamentoCentavos })}
          />
        </CampoForm>
        <CampoForm label="Nº da ordem deles">
          <CampoTexto
            value={form.numeroFornecedor}
            maxLength={60}
            aoMudar={numeroFornecedor => mudar({ numeroFornecedor })}
          />
        </CampoForm>
      </GradeDoFormulario>
    </>
  )
}
