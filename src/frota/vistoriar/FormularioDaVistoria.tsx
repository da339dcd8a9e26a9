/*
 * Runs an inspection from choosing the car to registering it with a signature. The half-done form,
 * its id and its photos live in useVistoriaAMeio; the car, the gate on the pickup and the pending
 * errors are worked out again from them on each render. Without a known car the drawer shows the
 * picker, and with one it shows the form and the footer buttons. Both ways of signing pass through
 * podeAssinar first, which checks the form and starts the location request, and then reach
 * registrar, which saves, finishes the draft and tells the caller.
 */
import { Check } from 'lucide-react'
import { useRef, useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { posicaoAtual } from '@/data/mapa/posicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { QuemEVoce } from '@/data/ui/pessoas/QuemEVoce'
import { useQuemEVoce } from '@/escalas/noPosto/useQuemEVoce'
import { useAuth } from '@/sessao/contexto'
import { cuidaDaFrota } from '../direitos'
import { fraseDaFalha } from '../falhas'
import { travaDaCnh } from '../regras/cnh'
import { podeRegistrarVistoria } from '../regras/frota'
import { completarVistoria, contarPartes, pendenciasDaVistoria, rotuloDoTipoDeVistoria } from '../regras/vistoria'
import type { FormularioDeVistoria, TipoDeVistoria } from '../tipos'
import { AvisosDaRetirada, impedimentoDaRetirada } from './AvisosDaRetirada'
import { EscolhaDoCarro } from './EscolhaDoCarro'
import { DentroDoCarro, PainelDoCarro } from './EstadoDoCarro'
import { GuardarAssinatura, useAssinaturaGuardada } from './GuardarAssinatura'
import type { PropsDaNovaVistoria } from './NovaVistoria'
import { PartesDoCarro } from './PartesDoCarro'
import { escolherVeiculoDaVistoria, trocarTipoDaVistoria } from './preencher'
import { registrarVistoria, VistoriaRecusada } from './registrarVistoria'
import { OndeFicaOCarro, ParaQueSeRetira } from './TrocaDeMaos'
import type { useCarrosDoTelefone } from './useCarrosDoTelefone'
import { useVistoriaAMeio } from './useVistoriaAMeio'

/**
 * Object.keys returns plain strings, hence the cast. The order of the keys in
 * rotuloDoTipoDeVistoria is the order of the options on screen.
 */
const TIPOS = Object.keys(rotuloDoTipoDeVistoria) as TipoDeVistoria[]

const naoRegistrou = fraseDaFalha('Não consegui registrar a vistoria')
/**
 * A VistoriaRecusada already carries a message meant for the person and is shown as it is; other
 * errors go through the general sentence.
 */
const fraseDoErro = (erro: unknown): string => (erro instanceof VistoriaRecusada ? erro.message : naoRegistrou(erro))

interface Props extends Pick<PropsDaNovaVistoria, 'aoFechar' | 'aoRegistrar'> {
  inicial: FormularioDeVistoria
  /** Quem abriu já disse o carro, e conta com ele. */
  carroFixo: boolean
  /**
   * Comes from the component that opened the form, so both work from the same reading of cars,
   * settings and licence.
   */
  telefone: ReturnType<typeof useCarrosDoTelefone>
}

export function FormularioDaVistoria({ inicial, carroFixo, telefone, aoFechar, aoRegistrar }: Props) {
  const notify = useToast()
  const { ator, orgId } = useAuth()
  const uid = ator?.uid ?? ''
  const { gravar, gravando } = useGravacao({ frase: fraseDoErro })
  const { carros, registradas, config, cnh, postos } = telefone
  const aMeio = useVistoriaAMeio({ inicial, orgId, uid, carros, registradas })
  const { vistoriaId, form, mudar, fotos } = aMeio
  const [assinando, setAssinando] = useState(false)
  const quemE = useQuemEVoce()
  const doTelefone = useAssinaturaGuardada(orgId, uid)
  // No telefone do posto, outro assinaria com ela.
  const guardada = quemE.campo ? null : doTelefone.guardada
  // A ref, because the pending position has to last from the click on sign until registrar without
  // causing a render.
  const posicaoPedida = useRef<ReturnType<typeof posicaoAtual> | null>(null)

  // Looked up again on each render, so fresh car data reaches the checks below. It is null when
  // veiculoId is empty or not in the list, and that brings back the picker.
  const carro = carros.find(({ veiculo }) => veiculo.id === form.veiculoId) ?? null
  const veiculo = carro?.veiculo ?? null
  const anterior = carro?.anterior ?? null
  const ehRetirada = form.tipo === 'Retirada'
  // Stays null while there is no car; otherwise it holds the answer for this type of inspection,
  // car and user.
  const portao = veiculo && podeRegistrarVistoria(form.tipo, veiculo, uid)
  // A CNH que se lê é a da conta, e a do telefone do posto não é de ninguém.
  const carteira =
    veiculo && ehRetirada && cnh !== undefined && !quemE.campo
      ? travaDaCnh(cnh, veiculo.tipo, veiculo.categoriaCnh, hoje())
      : null
  const impedimento = impedimentoDaRetirada(portao, carteira)
  const { total, conferidas } = contarPartes(form.partes, form.partesPrevistas)

  // A liberação do km é do carro, e pode chegar com a vistoria já aberta.
  const completo: FormularioDeVistoria = { ...form, liberacaoKm: veiculo?.liberacaoKm ?? null }
  // Checks `completo`, not `form`, so a km release that arrived after opening counts. The time is
  // taken when the function runs, and the error about who is signing joins the same object, so one
  // call to cobrarErros covers both.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...porCampo(pendenciasDaVistoria(completo, { anterior, veiculo, agoraIso: agoraEmISO() })),
    quemE: quemE.erro,
  }))

  function escolherVeiculo(veiculoId: string) {
    const escolhido = carros.find(outro => outro.veiculo.id === veiculoId)
    // The form filled so far goes in along with the car, and the result replaces the draft through
    // passarPara. An id that is no longer in the list changes nothing.
    if (escolhido) aMeio.passarPara(escolherVeiculoDaVistoria(form, escolhido, config))
  }

  function trocarTipo(tipo: TipoDeVistoria) {
    const trocado = trocarTipoDaVistoria(form, tipo, carro, config)
    // Going into or out of 'Mensal' takes the same path as changing car, while the other switches
    // stay within the current draft. From 'Retirada' to 'Mensal', for example, calls passarPara.
    if (tipo === 'Mensal' || form.tipo === 'Mensal') aMeio.passarPara(trocado)
    else aMeio.trocarTipo(trocado)
  }

  /** A gravação que ainda espera pela internet segue, e leva as fotos. */
  function fechar() {
    if (!gravando) aMeio.desistir()
    aoFechar()
  }

  /** Enquanto a pessoa assina, o aparelho já procura onde está. */
  function podeAssinar(): boolean {
    // Form errors come first, then whatever blocks the pickup, and the location is requested only
    // once both are clear. The promise is stored without waiting, so signing can begin at once.
    if (cobrarErros()) return false
    if (impedimento) notify(impedimento, 'error')
    else posicaoPedida.current = posicaoAtual()
    return !impedimento
  }

  // Shared by the drawn signature and the stored one; `assinaturaGuardada` records which it was.
  // Expects podeAssinar to have just returned true, since that is where the position request comes
  // from.
  async function registrar(assinatura: string, assinaturaGuardada: boolean) {
    // Filled inside the callback, because `feita` is used only to tell whether the save went
    // through and the registered time is needed after it.
    let em = ''
    const feita = await gravar(async () => {
      const registro = await registrarVistoria({
        id: vistoriaId,
        form: completo,
        autor: { uid, ...quemE.quem },
        assinatura,
        assinaturaGuardada,
        posicaoPedida: posicaoPedida.current,
        anteriores: [veiculo?.ultimaVistoria?.em, anterior?.em],
      })
      em = registro.em
      // The draft is concluded only when the record has arrived. One still waiting on the device
      // skips this step but counts as done for the rest, and the caller is told all the same.
      if (registro.chegou) aMeio.concluir()
      return registro.frase
    })
    // Cleared after success and failure alike. With the pad closed too, another attempt has to go
    // through podeAssinar, which repeats the checks and asks for a new position.
    posicaoPedida.current = null
    setAssinando(false)
    // After a failure the drawer stays open with the form as filled, ready for another try.
    if (!feita) return
    // Stores the signature only if the box to keep it was ticked. That box isn't drawn when the
    // person has to say who they are, so a shared phone doesn't offer to keep one.
    doTelefone.aoAssinar(assinatura)
    aoRegistrar(vistoriaId, { km: form.km, fotoPainel: form.fotoPainel, em })
  }

  // The footer exists only once there is a car, so nothing can be signed from the picker.
  // PartesDoCarro is keyed by the model, so changing what to check remounts it and drops its local
  // state. The model list leaves out inactive ones except the one in use, which would otherwise
  // vanish from its own selector. The option to change car is hidden when the opener fixed it, and
  // empties only veiculoId, leaving the other fields in the form passed on.
  return (
    <Gaveta
      aberto
      titulo={veiculo ? `${rotuloDoTipoDeVistoria[form.tipo]} · ${veiculo.placa}` : 'Nova vistoria'}
      subtitulo={veiculo?.modelo}
      largura="max-w-[48rem]"
      aoFechar={fechar}
      alterada={aMeio.mexeu}
      salvando={gravando}
      rodape={
        veiculo && (
          <>
            <BotaoCancelar disabled={gravando} />
            {guardada && (
              <Botao
                variante="secundario"
                disabled={gravando}
                onClick={() => podeAssinar() && registrar(guardada, true)}
              >
                Usar a assinatura guardada
              </Botao>
            )}
            <Botao disabled={gravando} onClick={() => podeAssinar() && setAssinando(true)}>
              {gravando ? 'Registrando…' : 'Assinar e registrar'}
            </Botao>
          </>
        )
      }
    >
      {!veiculo ? (
        <EscolhaDoCarro veiculos={carros.map(outro => outro.veiculo)} uid={uid} aoEscolher={escolherVeiculo} />
      ) : (
        <div className="flex flex-col gap-7">
          <div className="flex flex-col gap-3">
            <div className="flex flex-wrap items-center justify-between gap-2">
              <Segmentos rotulo="Tipo de vistoria" valor={form.tipo} opcoes={TIPOS} aoMudar={trocarTipo} />
              {!carroFixo && (
                <Botao variante="fantasma" onClick={() => aMeio.passarPara({ ...form, veiculoId: '' })}>
                  Trocar de carro
                </Botao>
              )}
            </div>
            <AvisosDaRetirada portao={portao} carteira={carteira} />
            {ator && cuidaDaFrota(ator) && (
              <CampoForm label="O que conferir">
                <Selecao
                  value={form.modeloId}
                  opcoes={config.modelos.filter(({ ativo, id }) => ativo || id === form.modeloId)}
                  aoEscolher={modeloId =>
                    carro && aMeio.recomecar(escolherVeiculoDaVistoria(form, carro, config, modeloId))
                  }
                />
              </CampoForm>
            )}
          </div>

          <SecaoDoFormulario id="carro" titulo="O carro por fora">
            <PartesDoCarro key={form.modeloId} form={form} anterior={anterior} fotos={fotos} mudar={mudar} />
            <GrupoForm label={`${conferidas} de ${total} partes conferidas`} error={erros.partes}>
              <Botao
                variante="secundario"
                icone={<Check aria-hidden size={16} />}
                onClick={() => mudar(atual => completarVistoria(atual, anterior, veiculo.alocacao?.postoNome))}
              >
                Marcar o restante como sem avaria
              </Botao>
            </GrupoForm>
          </SecaoDoFormulario>

          <SecaoDoFormulario id="painel" titulo="Painel">
            <PainelDoCarro form={form} erros={erros} mudar={mudar} fotos={fotos} veiculo={veiculo} />
          </SecaoDoFormulario>

          <SecaoDoFormulario id="dentro" titulo="O carro por dentro">
            <DentroDoCarro form={form} erros={erros} mudar={mudar} />
          </SecaoDoFormulario>

          {form.tipo !== 'Mensal' && (
            <SecaoDoFormulario id="troca" titulo={ehRetirada ? 'Retirada' : 'Devolução'}>
              {ehRetirada && (
                <ParaQueSeRetira
                  finalidade={form.finalidade}
                  erro={erros.finalidade || undefined}
                  postos={postos}
                  aoMudar={finalidade => mudar(atual => ({ ...atual, finalidade }))}
                />
              )}
              <OndeFicaOCarro
                tipo={form.tipo}
                entrega={form.entrega}
                erro={erros.entrega || undefined}
                aoMudar={entrega => mudar(atual => ({ ...atual, entrega }))}
              />
            </SecaoDoFormulario>
          )}

          <CampoForm label="Observações">
            <CaixaDeTexto
              maxLength={2000}
              value={form.observacoes}
              aoMudar={observacoes => mudar(atual => ({ ...atual, observacoes }))}
            />
          </CampoForm>

          {quemE.campo ? <QuemEVoce {...quemE.campo} erro={erros.quemE} /> : <GuardarAssinatura {...doTelefone} />}
        </div>
      )}
      {assinando && (
        <AssinaturaPad
          titulo="Assine a vistoria"
          subtitulo={`${rotuloDoTipoDeVistoria[form.tipo]} de ${form.placa}, com ${form.km ?? 0} km.`}
          confirmarLabel="Registrar"
          aoConfirmar={imagem => registrar(imagem, false)}
          aoCancelar={() => setAssinando(false)}
        />
      )}
    </Gaveta>
  )
}
