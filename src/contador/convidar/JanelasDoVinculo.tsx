/*
 * Holds the windows that create or redo an invitation, change an accountant's access, and cancel
 * an invitation or end an access. All of them hand their server call and texts to one shared
 * window, which checks for errors, sends, shows a failure in the footer and closes after success.
 * The invitation and access windows also share the company choice and the validity field. Each
 * keeps its own draft, filled from the existing link when it opens, and nothing reaches the server
 * before the main button is pressed.
 */
import { type ReactNode, useState } from 'react'
import { agoraEmMs, hoje } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { useCentralDoAmbiente } from '../ativar/centralDoAmbiente'
import { ambiente } from '../ativar/textos'
import { Girando } from '../Girando'
import type { AcessoDoContador } from '../tipos'
import { convidar, mudarAcesso, revogarVinculo } from './chamadas'
import { type ConviteInicial, conviteDoVinculo, errosDoAcesso, errosDoConvite } from './convite'
import { EscolhaDeEmpresas } from './EscolhaDeEmpresas'
import { PerfisDoContador } from './PerfisDoContador'
import { quemContinuaAEntrar } from './quemEntra'
import { nomeDoContador, vinculoValeEm } from './vinculo'

/**
 * Leaving cobrarErros out means there is nothing to validate, as when ending an access. The
 * callback returns true when there are errors, which stops the send.
 */
interface PropsDaJanela {
  titulo: string
  botao: string
  perigo?: boolean
  cobrarErros?: () => boolean
  enviar: () => Promise<unknown>
  oQueSeFaz: string
  feito: string
  aoFechar: () => void
  children: ReactNode
}

/**
 * With perigo set, the window takes the default size, the danger colour on the main button and
 * 'Voltar' as its way out; otherwise it is large with a primary button.
 */
function JanelaQueEnvia({
  titulo,
  botao,
  perigo,
  cobrarErros,
  enviar,
  oQueSeFaz,
  feito,
  aoFechar,
  children,
}: PropsDaJanela) {
  const [erro, setErro] = useState('')
  const { gravar, gravando: enviando } = useGravacao({ mostrarErro: setErro })
  async function confirmar() {
    if (cobrarErros?.()) return
    // The server's answer is replaced by the feito text, which is what gravar receives as the
    // result. The window closes only on success; a failure keeps it open with the draft intact and
    // the error in the footer.
    if (await gravar(() => enviar().then(() => feito), oQueSeFaz)) aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={titulo}
      size={perigo ? undefined : 'lg'}
      footer={erro && <ErroComTentar mensagem={erro} className="w-full" />}
      sair={perigo ? 'Voltar' : undefined}
      principal={{
        rotulo: botao,
        fazendo: 'Gravando…',
        gravando: enviando,
        variante: perigo ? 'perigo' : 'primario',
        icone: enviando && <Girando />,
        aoClicar: confirmar,
      }}
    >
      <div className="flex flex-col gap-4 text-sm text-slate-700">{children}</div>
    </Janela>
  )
}

/**
 * This key never travels as the validity itself: it stands for the date option in the select,
 * while the value sent is the chosen date.
 */
const ATE_UM_DIA = 'dia'
/**
 * Apart from the date option, these keys are themselves the validity values, and their order here
 * is the order in the select.
 */
const VALIDADES = {
  manter: 'Manter a de agora',
  padrao: '12 meses',
  [ATE_UM_DIA]: 'Até uma data',
  'sem-validade': 'Sem validade',
}

interface PropsDaValidade {
  valor: string
  aoMudar: (validade: string) => void
  podeManter?: boolean
  erros: ErrosPorCampo<'validade'>
}

/**
 * One string carries both the kind of validity and the date. The error goes to the select for
 * fixed options and to the date field otherwise, so it is not shown twice. The option to keep the
 * current validity appears only with podeManter, since a new invitation has nothing to keep.
 */
function CampoDaValidade({ valor, aoMudar, podeManter, erros }: PropsDaValidade) {
  // A value that is not a key of the table is taken as a date: 'padrao' gives 'padrao', while a
  // chosen day gives 'dia'. Picking the date option clears the value, and because a blank is not a
  // key either, the date field opens empty.
  const tipo = Object.hasOwn(VALIDADES, valor) ? valor : ATE_UM_DIA
  return (
    <div className="grid gap-3 sm:grid-cols-2">
      <CampoForm label="Validade do acesso" error={tipo !== ATE_UM_DIA && erros.validade}>
        <Selecao
          value={tipo}
          ordenar={false}
          aoEscolher={valor => aoMudar(valor === ATE_UM_DIA ? '' : valor)}
          opcoes={Object.entries(VALIDADES)
            .filter(([opcao]) => podeManter || opcao !== 'manter')
            .map(([opcao, rotulo]) => ({ id: opcao, nome: rotulo }))}
        />
      </CampoForm>
      {tipo === ATE_UM_DIA && (
        <CampoForm label="Último dia" required error={erros.validade}>
          <CampoData value={valor} min={hoje()} aoMudar={aoMudar} />
        </CampoForm>
      )}
    </div>
  )
}

const TITULOS = { novo: 'Convidar contador', 'de-novo': 'Convidar de novo', mudar: 'Mudar o convite' }
export type ModoDoConvite = keyof typeof TITULOS

/**
 * Used when there is no link, or when no draft can be made from it. The company list in it is
 * replaced by the one computed on opening.
 */
const EM_BRANCO: ConviteInicial = { email: '', perfil: 'responsavel', empresas: [], validade: 'padrao' }

interface Props {
  vinculo: AcessoDoContador
  aoFechar: () => void
}

/** Sem as empresas que já não existem: não haveria caixa para desmarcá-las. */
function useEmpresasDe(vinculo?: AcessoDoContador): string[] {
  // The result follows the Central's order. If the Central has 'a' and 'b' and the link lists 'b'
  // and 'z', only 'b' remains.
  const ids = useCentralDoAmbiente().empresas.map(({ id }) => id)
  // Com uma empresa só, não há o que escolher.
  if (!vinculo && ids.length === 1) return ids
  return ids.filter(id => vinculo?.empresas.includes(id))
}

/**
 * The mode changes the title and the e-mail field, not the call: all three send through convidar.
 * When changing an invitation the e-mail is locked, because another address requires cancelling
 * this one.
 */
export function JanelaDoConvite({
  modo,
  vinculo,
  aoFechar,
}: { modo: ModoDoConvite } & Partial<Props> & Pick<Props, 'aoFechar'>) {
  const { orgId } = useCentralDoAmbiente()
  const empresas = useEmpresasDe(vinculo)
  // The initial value is computed once, on opening. If the Central's company list changes later,
  // the draft keeps the selection it started with.
  const [convite, setConvite] = useState(() => ({
    ...((vinculo && conviteDoVinculo(vinculo, agoraEmMs())) || EM_BRANCO),
    empresas,
  }))
  const mudar = (campos: Partial<ConviteInicial>) => setConvite(atual => ({ ...atual, ...campos }))
  // The validation takes the current time on each run, so a date is judged at the moment of
  // checking and not at the moment the window opened.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoConvite(convite, agoraEmMs()))
  return (
    <JanelaQueEnvia
      titulo={TITULOS[modo]}
      botao="Enviar o convite"
      cobrarErros={cobrarErros}
      enviar={() => convidar({ orgId, ...convite })}
      oQueSeFaz="enviar o convite"
      feito={`Convite enviado para ${convite.email.trim()}.`}
      aoFechar={aoFechar}
    >
      <CampoForm
        label="E-mail do contador"
        required
        error={erros.email}
        hint={modo === 'mudar' ? 'O link anterior deixa de valer. Para outro e-mail, cancele este convite.' : undefined}
      >
        <CampoTexto
          type="email"
          autoComplete="off"
          disabled={modo === 'mudar'}
          value={convite.email}
          aoMudar={email => mudar({ email })}
        />
      </CampoForm>
      <PerfisDoContador escolhido={convite.perfil} aoEscolher={perfil => mudar({ perfil })} />
      <EscolhaDeEmpresas
        erro={erros.empresas}
        escolhidas={convite.empresas}
        aoMudar={empresas => mudar({ empresas })}
      />
      <CampoDaValidade erros={erros} valor={convite.validade} aoMudar={validade => mudar({ validade })} />
    </JanelaQueEnvia>
  )
}

export function JanelaMudarAcesso({ vinculo, aoFechar }: Props) {
  const { orgId } = useCentralDoAmbiente()
  const [empresas, setEmpresas] = useState(useEmpresasDe(vinculo))
  // An access still valid now starts on keeping its validity. One that has expired starts on the
  // 12 months, since keeping the old validity would leave it expired.
  const [validade, setValidade] = useState(vinculoValeEm(vinculo, agoraEmMs()) ? 'manter' : 'padrao')
  // The same object is validated and sent, so what was checked is exactly what the server
  // receives.
  const mudanca = { uid: vinculo.id, empresas, validade }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoAcesso(mudanca, agoraEmMs()))
  return (
    <JanelaQueEnvia
      titulo={`Acesso de ${nomeDoContador(vinculo)}`}
      botao="Salvar o acesso"
      cobrarErros={cobrarErros}
      enviar={() => mudarAcesso({ orgId, ...mudanca })}
      oQueSeFaz="mudar o acesso"
      feito="Acesso alterado."
      aoFechar={aoFechar}
    >
      <EscolhaDeEmpresas erro={erros.empresas} escolhidas={empresas} aoMudar={setEmpresas} />
      <CampoDaValidade erros={erros} valor={validade} aoMudar={setValidade} podeManter />
    </JanelaQueEnvia>
  )
}

/**
 * Cancelling a pending invitation and ending an active access are the same server call with the
 * link's id; only the wording differs.
 */
export function JanelaEncerrarVinculo({ vinculo, aoFechar }: Props) {
  const { orgId, marca, vinculos } = useCentralDoAmbiente()
  const convite = vinculo.situacao === 'PENDENTE'
  const titulo = convite ? ambiente.cancelarConvite : ambiente.revogar
  // The extra paragraph about who can still enter applies to an active link only, and only when
  // marca.acesso is set; a pending invitation skips the calculation.
  const quemFica = !convite && marca.acesso && quemContinuaAEntrar(vinculos, vinculo, agoraEmMs())
  return (
    <JanelaQueEnvia
      perigo
      titulo={titulo}
      botao={titulo}
      enviar={() => revogarVinculo({ orgId, uid: vinculo.id })}
      oQueSeFaz={convite ? 'cancelar o convite' : 'encerrar o acesso'}
      feito={convite ? ambiente.conviteCancelado : ambiente.acessoEncerrado}
      aoFechar={aoFechar}
    >
      <p>{(convite ? ambiente.cancelarConviteConfirma : ambiente.revogarConfirma)(nomeDoContador(vinculo))}</p>
      {quemFica && <p>{quemFica}</p>}
    </JanelaQueEnvia>
  )
}
