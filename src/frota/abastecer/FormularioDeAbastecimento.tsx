/*
 * Collects a new fuel record in a drawer and registers it. Each field writes into one draft
 * through trocar, and the rules in errosDoAbastecimento are checked against that draft before
 * anything is sent. Photos are read and turned into data URLs first, then kept in the draft next
 * to the signature. Saving runs from salvar through gravar to registrar, which settles who the
 * driver is and calls registrarAbastecimento with ids held in state. The drawer closes only after
 * that succeeds.
 */
import { PenLine } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import { agoraEmMs } from '@/data/calendario/fuso'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { fotoParaAFila, impressaoDigitalDaFoto } from '@/data/fotos/lerFoto'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { QuemEVoce } from '@/data/ui/pessoas/QuemEVoce'
import { useQuemEVoce } from '@/escalas/noPosto/useQuemEVoce'
import type { Ator } from '@/sessao/permissoes/ator'
import { cuidaDaFrota } from '../direitos'
import { fraseDaFalha } from '../falhas'
import { COMBUSTIVEIS, PAGAMENTOS_DO_ABASTECIMENTO, type Veiculo } from '../tipos'
import { combustivelConhecido } from './abastecimento'
import { abastecimentoEmBranco, dicaDoPagamento, errosDoAbastecimento, type FotoDoPainel } from './preencher'
import { AbastecimentoRecusado, novosIds, registrarAbastecimento } from './registrarAbastecimento'

/**
 * A refusal carries a message already fit for the user and is shown as it is. Other errors get a
 * prefix: an Error with the message "sem rede" becomes "Não consegui registrar: sem rede", and one
 * without a message ends in "erro desconhecido".
 */
const fraseDoErro = (erro: unknown): string =>
  erro instanceof AbastecimentoRecusado
    ? erro.message
    : `Não consegui registrar: ${(erro as Error)?.message || 'erro desconhecido'}`

/** No telefone do posto não se saberia a quem devolver o dinheiro. */
const PAGAMENTOS_DA_EMPRESA = (['empresa', 'cartao'] as const).map(id => ({
  id,
  nome: PAGAMENTOS_DO_ABASTECIMENTO[id],
}))

/** Quem cuida da frota lança também o que outra pessoa abasteceu. */
function useOutrosMotoristas(ator: Ator) {
  // Only those who look after the fleet may pick another driver; for the rest the field isn't
  // rendered.
  const escolhe = cuidaDaFrota(ator)
  // The hook can't be skipped by a condition, so semColecao is passed instead of the drivers'
  // collection when there is no choice to offer. The list drops the user, whom the form adds
  // itself with "(você)", and entries without a name.
  const leitura = useCollection(escolhe ? 'frota_condutores' : semColecao)
  return {
    escolhe,
    outros: leitura.data.filter(({ id, nome }) => id !== ator.uid && nome),
    falta: oQueFaltaLer(estadoDasLeituras(leitura)),
  }
}

/**
 * Here aoTirar removes the picture: the callers set the field back to null, which brings the photo
 * buttons back. A null imagem renders nothing.
 */
interface PropsDaFoto {
  imagem: string | null
  nome: string
  aoTirar: () => void
}

const FotoTirada = ({ imagem, nome, aoTirar }: PropsDaFoto) =>
  imagem && (
    <div className="flex items-center gap-3">
      <img src={imagem} alt={nome} className="size-20 rounded-md object-cover" />
      <Botao variante="fantasma" onClick={aoTirar}>
        Tirar esta foto
      </Botao>
    </div>
  )

/**
 * veiculoInicial is a car id, used only to fill the first draft. Changing it while the form is
 * open doesn't change the chosen car.
 */
interface Props {
  ator: Ator
  veiculos: readonly Veiculo[]
  veiculoInicial?: string
  aoFechar: () => void
}

export function FormularioDeAbastecimento({ ator, veiculos, veiculoInicial, aoFechar }: Props) {
  const notify = useToast()
  const eu = { uid: ator.uid, nome: ator.nome }
  // React calls novosIds once, on the first render. The ids then stay the same across attempts, so
  // trying again after an ordinary failure sends the same ones; only a refusal replaces them.
  const [ids, setIds] = useState(novosIds)
  const [assinando, setAssinando] = useState(false)
  const { gravar, gravando } = useGravacao({ frase: fraseDoErro })
  // The blank draft starts with the current user as driver. An unknown or absent veiculoInicial
  // makes find return undefined, and the draft starts without a given car.
  const { form, mudar, alterado } = useRascunho(() =>
    abastecimentoEmBranco(
      eu,
      veiculos.find(({ id }) => id === veiculoInicial),
    ),
  )
  // Merges into the latest draft and not into the form of this render. Photo reading ends later,
  // and spreading an old form would undo what was typed meanwhile.
  const trocar = (mudanca: Partial<typeof form>) => mudar(atual => ({ ...atual, ...mudanca }))
  // Derived from the id in the draft on each render, so the record sent is the current one from
  // the list. It is null until a car is chosen.
  const veiculo = veiculos.find(({ id }) => id === form.veiculoId) ?? null
  const { escolhe, outros, falta } = useOutrosMotoristas(ator)
  const quemE = useQuemEVoce()
  // The draft's errors and the one about who is at the device are merged, so a single cobrarErros
  // covers both. The clock is read when the rules run, not when the form opens.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...errosDoAbastecimento(form, veiculo, agoraEmMs()),
    quemE: quemE.erro,
  }))

  function escolherVeiculo(veiculoId: string) {
    // Choosing a car also sets the fuel from its record, so a fuel picked earlier is overwritten.
    // The user can still change it afterwards.
    const escolhido = veiculos.find(({ id }) => id === veiculoId)
    trocar({ veiculoId, combustivel: combustivelConhecido(escolhido?.combustivel) })
  }

  function escolherMotorista(uid: string) {
    // The user's own uid isn't in outros, so picking "(você)" finds nothing and falls back to eu,
    // as would any unknown id.
    const outro = outros.find(({ id }) => id === uid)
    trocar({ motorista: outro ? { uid, nome: outro.nome } : eu })
  }

  // The catch comes after then, so it also covers a failure inside usar, such as the fingerprint
  // of the panel photo. The user gets a toast and the draft keeps what it had.
  const lerFoto = (arquivo: File, usar: (dataUrl: string) => unknown) =>
    fotoParaAFila(arquivo)
      .then(usar)
      .catch(erro => notify(fraseDaFalha('Não consegui usar a foto')(erro), 'error'))

  // The first call fixes where the photo came from and the second receives the file. The hash is
  // awaited before trocar runs, so the draft gets image, origin and hash together and never a
  // picture still lacking its hash.
  const lerPainel = (origem: FotoDoPainel['origem']) => (arquivo: File) =>
    lerFoto(arquivo, async dataUrl =>
      trocar({ painel: { dataUrl, origem, hash: await impressaoDigitalDaFoto(dataUrl) } }),
    )

  async function registrar(): Promise<string> {
    try {
      // With the identification field on screen, the person named there is the driver, under the
      // signed-in account's uid unless quem brings its own. The spread comes second, so its values
      // win. Otherwise the driver chosen in the draft is used.
      const motorista = quemE.campo ? { uid: eu.uid, ...quemE.quem } : form.motorista
      // The assertion on veiculo relies on salvar having checked the form first, so registrar
      // shouldn't be called from elsewhere.
      return await registrarAbastecimento({ ids, form: { ...form, motorista }, veiculo: veiculo!, autor: eu })
    } catch (erro) {
      // Uma foto pode ter subido com estes ids, e lá ninguém a troca.
      if (erro instanceof AbastecimentoRecusado) setIds(novosIds())
      // Rethrown so that gravar sees the failure and words it with fraseDoErro. Swallowing it
      // would make the attempt look finished.
      throw erro
    }
  }

  async function salvar() {
    // The order matters: with errors pending, the short circuit stops before gravar and nothing is
    // sent. The returned text is truthy on success, and any falsy result leaves the drawer open
    // with the draft in place.
    if (!cobrarErros() && (await gravar(registrar))) aoFechar()
  }

  return (
    <Gaveta
      aberto
      titulo="Registrar abastecimento"
      subtitulo={veiculo ? [veiculo.placa, veiculo.modelo].filter(Boolean).join(' · ') : undefined}
      aoFechar={aoFechar}
      alterada={alterado}
      principal={{ rotulo: 'Registrar', fazendo: 'Registrando…', gravando, aoClicar: salvar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Carro" required error={erros.veiculoId}>
          <Selecao
            value={form.veiculoId}
            vazio="Escolha o carro"
            semOpcoes={SEM_CADASTRO.carro}
            aoEscolher={escolherVeiculo}
            opcoes={veiculos
              .filter(({ situacao }) => situacao === 'ativo')
              .map(({ id, placa, modelo }) => ({ id, nome: [placa, modelo].filter(Boolean).join(' · ') }))}
          />
        </CampoForm>
        <div className="grid grid-cols-2 gap-4">
          <CampoForm label="Dia" required error={erros.em}>
            <CampoData value={form.dia} aoMudar={dia => trocar({ dia })} />
          </CampoForm>
          <CampoForm label="Hora" required>
            <CampoHora value={form.hora} aoMudar={hora => trocar({ hora })} />
          </CampoForm>
          <CampoForm label="Litros" required={form.combustivel !== 'eletrico'} error={erros.litros}>
            <CampoTexto inputMode="decimal" value={form.litros} aoMudar={litros => trocar({ litros })} />
          </CampoForm>
          <CampoForm label="Valor pago" required error={erros.valorCentavos}>
            <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => trocar({ valorCentavos })} />
          </CampoForm>
          <CampoForm label="Combustível">
            <Selecao
              value={form.combustivel}
              opcoes={COMBUSTIVEIS}
              aoEscolher={combustivel => trocar({ combustivel })}
            />
          </CampoForm>
          <CampoForm label="Km do painel" error={erros.km} hint="Sem ele, não entra no consumo do carro.">
            <CampoTexto
              inputMode="numeric"
              maxLength={7}
              value={form.km}
              aoMudar={km => trocar({ km: km.replace(/\D/g, '') })}
            />
          </CampoForm>
        </div>
        <LinhaDeMarcar checked={form.tanqueCheio} aoMudar={tanqueCheio => trocar({ tanqueCheio })}>
          Encheu o tanque
        </LinhaDeMarcar>
        <CampoForm label="Posto de combustível">
          <CampoTexto maxLength={120} value={form.fornecedor} aoMudar={fornecedor => trocar({ fornecedor })} />
        </CampoForm>
        {escolhe && (
          <CampoForm
            label="Quem abasteceu"
            hint={falta || 'Quem não está na lista: cadastre antes a CNH em Condutores.'}
          >
            <Selecao
              ordenar
              value={form.motorista.uid}
              opcoes={[{ id: eu.uid, nome: `${eu.nome} (você)` }, ...outros]}
              aoEscolher={escolherMotorista}
            />
          </CampoForm>
        )}
        <CampoForm label="Quem pagou" hint={dicaDoPagamento(form, eu.uid)}>
          <Selecao
            value={form.pagamento}
            opcoes={quemE.campo ? PAGAMENTOS_DA_EMPRESA : PAGAMENTOS_DO_ABASTECIMENTO}
            aoEscolher={pagamento => trocar({ pagamento })}
          />
        </CampoForm>
        <GrupoForm label="Cupom">
          <FotoTirada imagem={form.cupom} nome="Foto do cupom" aoTirar={() => trocar({ cupom: null })} />
          {!form.cupom && (
            <BotaoDeFoto aoEscolher={arquivo => lerFoto(arquivo, cupom => trocar({ cupom }))}>
              Fotografar o cupom
            </BotaoDeFoto>
          )}
        </GrupoForm>
        <GrupoForm label="Painel">
          <FotoTirada
            imagem={form.painel?.dataUrl ?? null}
            nome="Foto do painel"
            aoTirar={() => trocar({ painel: null })}
          />
          {!form.painel && (
            <div className="flex flex-wrap gap-2">
              <BotaoDeFoto aoEscolher={lerPainel('camera')}>Fotografar o painel</BotaoDeFoto>
              <BotaoDeFoto origem="arquivo" aoEscolher={lerPainel('arquivo')}>
                Escolher uma foto
              </BotaoDeFoto>
            </div>
          )}
        </GrupoForm>
        <GrupoForm label="Assinatura">
          {form.assinatura && (
            <img src={form.assinatura} alt="Sua assinatura" className="mb-2 h-16 rounded-md border border-slate-200" />
          )}
          <Botao variante="secundario" icone={<PenLine aria-hidden size={16} />} onClick={() => setAssinando(true)}>
            {form.assinatura ? 'Assinar de novo' : 'Assinar'}
          </Botao>
        </GrupoForm>
        {quemE.campo && <QuemEVoce {...quemE.campo} erro={erros.quemE} />}
      </fieldset>
      {assinando && (
        <AssinaturaPad
          titulo="Assinar o abastecimento"
          confirmarLabel="Usar esta assinatura"
          aoCancelar={() => setAssinando(false)}
          aoConfirmar={assinatura => {
            // Only confirming writes the signature. Cancelling just closes the pad, so one drawn
            // earlier stays in the draft.
            trocar({ assinatura })
            setAssinando(false)
          }}
        />
      )}
    </Gaveta>
  )
}
