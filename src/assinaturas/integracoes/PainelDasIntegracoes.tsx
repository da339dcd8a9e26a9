/*
 * Panel where whoever administers the whole company manages API keys and webhooks. useIntegracoes
 * reads both lists at once and gives fazer, through which the changes go: it does the work, then
 * reads the lists again, so they are never patched by hand. Chaves and Webhooks share one ocupado,
 * so a change in one also holds back the other. A new secret comes only in the answer to the
 * request that made it and lives in the section's state until it is closed.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { Plus } from 'lucide-react'
import { type FormEvent, useCallback, useEffect, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoCopiar } from '@/data/ui/pagina/BotaoCopiar'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { inteiro } from '../cliente'
import type { AcoesDasIntegracoes, Atende, Contrato } from '../contratos'
import { BlocoDeExemplo } from './BlocoDeExemplo'
import { EXEMPLO_DE_CONFERIR, EXEMPLO_DO_AVISO, exemploDeCriar } from './exemplos'
import { type EdicaoDoWebhook, FormularioDoWebhook, webhookNovo } from './FormularioDoWebhook'
import { LinhaDaChaveDeApi } from './LinhaDaChaveDeApi'
import { LinhaDoWebhook, type ResultadoDoTeste } from './LinhaDoWebhook'
import { SegredoMostradoUmaVez } from './SegredoMostradoUmaVez'

/**
 * One server function answers all these actions; pedir tells it which by the acao field.
 */
const chamar = noServidor<Atende<Contrato<object, unknown>>>('assinaturaIntegracoes')
/**
 * The action's name fixes the type of both the data and the answer. The cast is needed because
 * chamar itself only promises an unknown answer. acao comes after the spread, so nothing in dados
 * can replace it.
 */
const pedir = <A extends keyof AcoesDasIntegracoes>(acao: A, dados: AcoesDasIntegracoes[A]['pede']) =>
  chamar({ ...dados, acao }) as Promise<AcoesDasIntegracoes[A]['responde']>

type Integracoes = AcoesDasIntegracoes['listar']['responde']

function useIntegracoes() {
  // Null means nothing has been read yet. A later read that fails sets only erro and keeps these
  // lists.
  const [lidas, setLidas] = useState<Integracoes | null>(null)
  const [erro, setErro] = useState('')
  // The empty dependency list keeps ler the same between renders; otherwise the effect below would
  // read again after each one. Its failures end here in erro, so a reread that fails doesn't make
  // fazer report a finished change as failed.
  const ler = useCallback(async () => {
    setErro('')
    try {
      setLidas(await pedir('listar', {}))
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'ler as integrações'))
    }
  }, [])
  // void drops the promise, since an effect may return only a cleanup function.
  useEffect(() => void ler(), [ler])

  const { gravar, gravando: ocupado } = useGravacao()
  /** Faz, e mostra como ficou. */
  const fazer = (trabalho: () => Promise<string>, oQueSeFazia: string) =>
    gravar(async () => {
      // If the work fails, the reread is skipped and the error goes on to gravar. Awaiting ler
      // keeps the work pending until the lists have been asked for again.
      const feito = await trabalho()
      await ler()
      return feito
    }, oQueSeFazia)
  return { lidas, erro, ler, fazer, ocupado }
}

type Partes = Pick<ReturnType<typeof useIntegracoes>, 'fazer' | 'ocupado'>

function Chaves({ chaves, fazer, ocupado }: Partes & Pick<Integracoes, 'chaves'>) {
  const [nome, setNome] = useState('')
  const [segredo, setSegredo] = useState('')
  // The same value is shown, copied and put into the example below, so the three agree.
  const endereco = inteiro(rotaDaFuncao('assinaturaApi'))

  function criar(evento: FormEvent) {
    evento.preventDefault()
    // Same rule as the button's: at least two characters after trimming, so "A " is refused.
    if (nome.trim().length < 2) return
    void fazer(async () => {
      // The secret is kept before fazer rereads the lists, so it appears even if that read fails.
      // The name is cleared only after success, and a refused request leaves it there to try
      // again.
      const criada = await pedir('criarChave', { nome: nome.trim() })
      setSegredo(criada.segredo)
      setNome('')
      return ''
    }, 'criar a chave')
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <CabecalhoDoCartao apoio="Com uma chave, o sistema de outra empresa cria documentos para assinar.">
        Chaves da API
      </CabecalhoDoCartao>
      <div className="flex flex-wrap items-center gap-2">
        <span className="text-sm text-slate-600">Endereço da API</span>
        <code className="min-w-0 font-mono text-sm break-all">{endereco}</code>
        <BotaoCopiar texto={endereco} />
      </div>
      <form data-sem-aviso className="flex flex-wrap items-end gap-3" onSubmit={criar}>
        <CampoForm label="Nome da chave" className="flex-1 basis-56 sm:max-w-sm">
          <CampoTexto maxLength={60} placeholder="Ex.: Sistema de vendas" value={nome} aoMudar={setNome} />
        </CampoForm>
        <Botao type="submit" disabled={ocupado || nome.trim().length < 2}>
          Criar chave
        </Botao>
      </form>
      {segredo && (
        <SegredoMostradoUmaVez
          titulo="A chave nova"
          valor={segredo}
          sePerder="Se a perder, revogue esta e crie outra."
          aoFechar={() => setSegredo('')}
        />
      )}
      {chaves.length ? (
        <ul className="divide-y divide-slate-200">
          {chaves.map(chave => (
            <LinhaDaChaveDeApi
              key={chave.id}
              chave={chave}
              ocupado={ocupado}
              aoRevogar={() =>
                fazer(async () => {
                  // The row isn't taken out here: the reread brings the key back in its new state.
                  await pedir('revogarChave', { id: chave.id })
                  return 'Chave revogada.'
                }, 'revogar a chave')
              }
            />
          ))}
        </ul>
      ) : (
        <MensagemVazia message="Nenhuma chave criada." />
      )}
      <BlocoDeExemplo titulo="Criar um documento" texto={exemploDeCriar(endereco)} />
    </SecaoDaPagina>
  )
}

function Webhooks({ webhooks, fazer, ocupado }: Partes & Pick<Integracoes, 'webhooks'>) {
  // Null keeps the dialog closed. A blank webhook or a listed one opens it, and each opening
  // mounts a new form.
  const [editado, setEditado] = useState<EdicaoDoWebhook | null>(null)
  const [segredo, setSegredo] = useState('')
  // Latest test result by webhook id. It isn't part of what the server lists, so it lasts only
  // while this section is on the page.
  const [testes, setTestes] = useState<Readonly<Record<string, ResultadoDoTeste>>>({})

  async function salvar({ id, url, eventos, ativo, escopo }: EdicaoDoWebhook) {
    const salvo = await fazer(async () => {
      // The fields are picked one by one because an edited webhook comes whole from the list: at
      // run time it carries more than its type says, such as ultimaEntrega.
      const feito = await pedir('salvarWebhook', { id, url, eventos, ativo, escopo })
      // An answer without a secret leaves alone one that may still be on screen.
      if (feito.segredo) setSegredo(feito.segredo)
      return 'Endereço salvo.'
    }, 'salvar o endereço')
    // Without a truthy result from fazer the dialog stays open, with what was typed still in it.
    if (salvo) setEditado(null)
  }

  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <CabecalhoDoCartao
        apoio="Endereços do seu sistema que recebem um aviso quando algo acontece a um documento."
        acoes={
          <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={() => setEditado(webhookNovo())}>
            Novo endereço
          </Botao>
        }
      >
        Webhooks
      </CabecalhoDoCartao>
      {segredo && (
        <SegredoMostradoUmaVez
          titulo="O segredo deste endereço"
          valor={segredo}
          sePerder="Se o perder, apague o endereço e cadastre-o de novo."
          aoFechar={() => setSegredo('')}
        >
          <p className="mt-2">Com ele o seu sistema confere que o aviso veio daqui.</p>
        </SegredoMostradoUmaVez>
      )}
      {webhooks.length ? (
        <ul className="divide-y divide-slate-200">
          {webhooks.map(webhook => {
            // The type allows a null id for an address not yet saved; those listed here are taken
            // to have one.
            const id = webhook.id!
            return (
              <LinhaDoWebhook
                key={id}
                webhook={webhook}
                ocupado={ocupado}
                teste={testes[id]}
                aoEditar={() => setEditado(webhook)}
                aoTestar={() =>
                  fazer(async () => {
                    const resultado = await pedir('testarWebhook', { id })
                    // Starts from the latest state rather than the one seen at the click, so the
                    // results of other rows are kept.
                    setTestes(antes => ({ ...antes, [id]: resultado }))
                    return ''
                  }, 'testar o endereço')
                }
                aoApagar={() =>
                  fazer(async () => {
                    await pedir('apagarWebhook', { id })
                    return 'Endereço apagado.'
                  }, 'apagar o endereço')
                }
              />
            )
          })}
        </ul>
      ) : (
        <MensagemVazia message="Nenhum endereço cadastrado." />
      )}
      <BlocoDeExemplo titulo="O que o seu sistema recebe" texto={EXEMPLO_DO_AVISO} />
      <BlocoDeExemplo titulo="Como conferir a assinatura do aviso" texto={EXEMPLO_DE_CONFERIR} />
      {editado && (
        <FormularioDoWebhook webhook={editado} salvando={ocupado} aoSalvar={salvar} aoFechar={() => setEditado(null)} />
      )}
    </SecaoDaPagina>
  )
}

function ChavesEEnderecos() {
  const { lidas, erro, ler, ...partes } = useIntegracoes()
  // Has to come before the skeleton: after a failed first read lidas is still null, and the
  // skeleton would hide the error and the retry. Once there are lists, they stay on screen
  // instead.
  if (erro && !lidas) return <ErroComTentar mensagem={erro} aoTentar={ler} />
  if (!lidas) return <Esqueleto linhas={4} altura="h-16" />
  return (
    <div className="flex flex-col gap-4">
      <Chaves chaves={lidas.chaves} {...partes} />
      <Webhooks webhooks={lidas.webhooks} {...partes} />
    </div>
  )
}

/**
 * The permission is checked outside ChavesEEnderecos, so for anyone else its hooks never run and
 * the lists aren't even requested.
 */
export const PainelDasIntegracoes = () =>
  administraAEmpresaToda(useAuth().ator) ? (
    <ChavesEEnderecos />
  ) : (
    <Aviso gravidade="info">
      As integrações valem para todas as empresas: só as vê, e muda, quem administra a empresa toda.
    </Aviso>
  )
