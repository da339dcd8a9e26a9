/*
 * Shows one company's API settings, a line per provider, and lets an Admin change them in a
 * window. Each line reads a stored setting whose id joins company and provider; the window copies
 * it into local state and writes back through `beneficioApiAjustar`. The setting says whether a
 * credential exists and does not contain it, which is why the field starts blank.
 */
import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { beneficioApiAjustar } from './funcoes'
import {
  AJUSTES_DA_API,
  type AjusteDaApi,
  idDoAjusteDaApi,
  PROVEDORES_DE_API,
  provedorDaApi,
} from './podeEnviarPelaApi'

type Alvo = Pick<AjusteDaApi, 'empresaId' | 'fornecedora'>
type PropsDaJanela = Alvo & { nome: string; ajuste: AjusteDaApi | null; aoFechar: () => void }

/**
 * `...alvo` gathers the props not named before it, here `empresaId` and `fornecedora`, and is
 * spread into the request. A prop added to the type and not picked out by name would be sent as
 * well.
 */
function JanelaDaApi({ nome, ajuste, aoFechar, ...alvo }: PropsDaJanela) {
  const { gravar, gravando } = useGravacao()
  const [digitada, setDigitada] = useState('')
  // Initial values are read once, on mounting. Since the window is mounted just while open, each
  // opening starts from the setting known at that moment; with none stored, it starts switched off
  // and in homologação.
  const [ligado, setLigado] = useState(!!ajuste?.ligado)
  const [producao, setProducao] = useState(ajuste?.ambiente === 'producao')

  // Three cases: a string is a new credential, `null` erases the stored one and `undefined` leaves
  // it alone. The switch and the environment go along in each case, so erasing the credential also
  // saves the boxes as they are ticked.
  async function salvar(credencial: string | null | undefined) {
    const ambiente = producao ? 'producao' : 'homologacao'
    const ajustar = () => beneficioApiAjustar({ acao: 'ajustar', ...alvo, credencial, ligado, ambiente })
    // The window closes on success alone; after a failure it stays open with what was typed.
    if (await gravar(() => ajustar().then(() => 'Gravado.'), 'gravar os dados da API')) aoFechar()
  }

  return (
    <Janela
      open
      title={`API da ${nome}`}
      aoFechar={aoFechar}
      footer={
        ajuste?.temCredencial && (
          <Botao variante="secundario" disabled={gravando} onClick={() => void salvar(null)}>
            Apagar a credencial
          </Botao>
        )
      }
      principal={{
        rotulo: 'Gravar',
        fazendo: 'Gravando…',
        gravando,
        // Trimming turns a field of spaces into an empty string, which becomes `undefined` and
        // keeps the stored credential.
        aoClicar: () => salvar(digitada.trim() || undefined),
      }}
    >
      <CampoForm
        label="Credencial"
        hint={ajuste?.temCredencial ? 'Em branco, fica a que está guardada.' : 'Fica cifrada, e não volta à tela.'}
      >
        <CampoTexto type="password" autoComplete="new-password" value={digitada} aoMudar={setDigitada} />
      </CampoForm>
      <LinhaDeMarcar checked={ligado} aoMudar={setLigado}>
        Envio pela API ligado
      </LinhaDeMarcar>
      <LinhaDeMarcar checked={producao} aoMudar={setProducao} detalhe="Desmarcado, os pedidos vão para a homologação.">
        Em produção
      </LinhaDeMarcar>
    </Janela>
  )
}

function ApiDaFornecedora(alvo: Alvo) {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  const { data: ajuste } = useDoc<AjusteDaApi>(AJUSTES_DA_API, idDoAjusteDaApi(alvo.empresaId, alvo.fornecedora))
  // The `!` holds because the ids come from the keys of `PROVEDORES_DE_API`; used with another id,
  // the destructuring would throw. The `ensaio` flag swaps in the demonstration provider, which
  // can change `envioReal` and so the whole line.
  const { nome, envioReal, porQue } = provedorDaApi(alvo.fornecedora, ajuste?.ensaio)!
  // Without real sending there is nothing to adjust, so the provider's reason takes the place of
  // the settings and the button.
  if (!envioReal) return <NotaDoFormulario>{comInicialMaiuscula(porQue)}</NotaDoFormulario>
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-slate-700">
      API da {nome}: {ajuste?.temCredencial ? 'com' : 'sem'} credencial, {ajuste?.ligado ? 'ligada' : 'desligada'}, em{' '}
      {ajuste?.ambiente === 'producao' ? 'produção' : 'homologação'}.
      {ator && temPapel(ator, 'Admin') && (
        <Botao variante="escritorio" onClick={() => setAberta(true)}>
          Ajustar a API
        </Botao>
      )}
      {aberta && <JanelaDaApi {...alvo} nome={nome} ajuste={ajuste} aoFechar={() => setAberta(false)} />}
    </div>
  )
}

/**
 * Driven by the provider table: an entry added there gets its line here with no other change.
 */
export const ApisDaEmpresa = ({ empresaId }: { empresaId: string }) =>
  [...PROVEDORES_DE_API.keys()].map(id => <ApiDaFornecedora key={id} empresaId={empresaId} fornecedora={id} />)
