import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import { AJUSTES_DA_API, type AjusteDaApi, idDoAjusteDaApi, PROVEDORES_DE_API, provedorDaApi } from './envioPelaApi'
import { beneficioApiAjustar } from './funcoes'

type Alvo = Pick<AjusteDaApi, 'empresaId' | 'fornecedora'>
type PropsDaJanela = Alvo & { nome: string; ajuste: AjusteDaApi | null; aoFechar: () => void }

function JanelaDaApi({ nome, ajuste, aoFechar, ...alvo }: PropsDaJanela) {
  const notify = useToast()
  const [digitada, setDigitada] = useState('')
  const [ligado, setLigado] = useState(!!ajuste?.ligado)
  const [producao, setProducao] = useState(ajuste?.ambiente === 'producao')

  async function gravar(credencial: string | null | undefined) {
    try {
      const ambiente = producao ? 'producao' : 'homologacao'
      await beneficioApiAjustar({ acao: 'ajustar', ...alvo, credencial, ligado, ambiente })
      notify('Gravado.')
      aoFechar()
    } catch (erro) {
      notify(mensagemDeErro(erro, 'gravar os dados da API'), 'error')
    }
  }

  return (
    <Janela
      open
      title={`API da ${nome}`}
      onClose={aoFechar}
      footer={
        <>
          {ajuste?.temCredencial && (
            <Botao variante="secundario" onClick={() => void gravar(null)}>
              Apagar a credencial
            </Botao>
          )}
          <Botao onClick={() => void gravar(digitada.trim() || undefined)}>Gravar</Botao>
        </>
      }
    >
      <CampoForm
        label="Credencial"
        hint={ajuste?.temCredencial ? 'Em branco, fica a que está guardada.' : 'Fica cifrada, e não volta à tela.'}
      >
        <CampoTexto type="password" autoComplete="new-password" value={digitada} aoMudar={setDigitada} />
      </CampoForm>
      <LinhaDeMarcar checked={ligado} onChange={setLigado}>
        Envio pela API ligado
      </LinhaDeMarcar>
      <LinhaDeMarcar checked={producao} onChange={setProducao} detalhe="Desmarcado, os pedidos vão para a homologação.">
        Em produção
      </LinhaDeMarcar>
    </Janela>
  )
}

function ApiDaFornecedora(alvo: Alvo) {
  const { ator } = useAuth()
  const [aberta, setAberta] = useState(false)
  const { data: ajuste } = useDoc<AjusteDaApi>(AJUSTES_DA_API, idDoAjusteDaApi(alvo.empresaId, alvo.fornecedora))
  const { nome, envioReal, porQue } = provedorDaApi(alvo.fornecedora, ajuste?.ensaio)!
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

export const ApisDaEmpresa = ({ empresaId }: { empresaId: string }) =>
  [...PROVEDORES_DE_API.keys()].map(id => <ApiDaFornecedora key={id} empresaId={empresaId} fornecedora={id} />)
