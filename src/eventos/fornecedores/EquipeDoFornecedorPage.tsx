/*
 * Shows the page where a supplier keeps its own team list, identified by the orgId and token taken
 * from the route. Opening, saving and removing all go through a single server function, told apart
 * by `pedido.acao`. Each successful call returns the whole page again and replaces `pagina`, so
 * the list on screen is the server's answer and is not patched locally. Results and failures share
 * one notice, `recado`, and `ocupado` disables the buttons while a save or removal is running.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { PaginaDoLink } from '@/data/ui/pagina/PaginaDoLink'
import { mensagemDoLink } from '@/sessao/erros/frases'
import { CamposDaPessoa } from './CamposDaPessoa'
import { PESSOA_EM_BRANCO, problemaDaPessoa, temCarteira } from './pessoaDeTerceiro'

/**
 * The `typeof import(...)` exists only for the type checker and is erased, so the server module
 * lends its types here without being loaded by the page.
 */
const equipeDoFornecedor = noServidor<typeof import('./servidor/equipeDoFornecedor.funcao')>('equipeDoFornecedor')

/**
 * Both types are derived from what the server function returns, so a change in its answer shows up
 * here as a type error.
 */
type Pagina = Awaited<ReturnType<typeof equipeDoFornecedor>>
type Pessoa = Pagina['equipe'][number]

const SO_COM_CARTEIRA =
  'Esta casa só credencia quem tem CARTEIRA ASSINADA. Marque o vínculo CLT e a declaração — ou a pessoa não vai poder entrar.'

export function EquipeDoFornecedorPage() {
  const { orgId = '', token = '' } = useParams()
  const [pagina, setPagina] = useState<Pagina | null>(null)
  const [form, setForm] = useState(PESSOA_EM_BRANCO)
  const [ocupado, setOcupado] = useState(false)
  const [recado, setRecado] = useState<{ tom: 'certo' | 'impede' | 'atencao'; texto: string } | null>(null)
  useEffect(() => {
    equipeDoFornecedor({ orgId, token, pedido: { acao: 'abrir' } }).then(setPagina, falha =>
      setRecado({ tom: 'impede', texto: mensagemDoLink(falha) }),
    )
  }, [orgId, token])

  async function salvar() {
    // A problem in the form stops here, before `ocupado` is set and before any request goes out.
    const problema = problemaDaPessoa(form)
    if (problema) return setRecado({ tom: 'impede', texto: problema })
    // Does not block the save: the person is still sent, and the flag only swaps the success
    // notice for a warning. It needs both a house that demands the carteira and a form without it.
    const barrada = !!pagina?.exigeCarteira && !temCarteira(form)
    setOcupado(true)
    try {
      setPagina(await equipeDoFornecedor({ orgId, token, pedido: { acao: 'salvar', pessoa: form } }))
      setRecado(
        barrada
          ? { tom: 'atencao', texto: SO_COM_CARTEIRA }
          : { tom: 'certo', texto: `${form.nome.trim().split(' ')[0]} está na sua equipe.` },
      )
      // Cleared only after the server accepted the person; when the call fails, what was typed
      // stays in the form for another attempt.
      setForm(PESSOA_EM_BRANCO)
    } catch (falha) {
      setRecado({ tom: 'impede', texto: mensagemDoLink(falha, 'Não foi possível salvar.') })
    } finally {
      setOcupado(false)
    }
  }
  async function remover({ id, nome, cpfMascarado, funcao }: Pessoa) {
    // CPF and função enter the details only when filled in, so the confirmation shows no empty
    // rows.
    const sim = await pedirConfirmacao({
      titulo: `Tirar ${nome} da sua equipe?`,
      tom: 'perigo',
      mensagem: 'A pessoa deixa de poder ser credenciada para os eventos.',
      detalhes: [
        { rotulo: 'Pessoa', valor: nome },
        ...(cpfMascarado ? [{ rotulo: 'CPF', valor: cpfMascarado }] : []),
        ...(funcao ? [{ rotulo: 'Função', valor: funcao }] : []),
      ],
      confirmar: 'Tirar da equipe',
      cancelar: 'Manter',
    })
    if (!sim) return
    setOcupado(true)
    try {
      setPagina(await equipeDoFornecedor({ orgId, token, pedido: { acao: 'remover', pessoaId: id } }))
      // A successful removal leaves no message: the shorter list shows the result, and a notice
      // from an earlier action would be misleading.
      setRecado(null)
    } catch (falha) {
      setRecado({ tom: 'impede', texto: mensagemDoLink(falha, 'Não foi possível remover.') })
    } finally {
      setOcupado(false)
    }
  }

  // Success is announced as a polite `status`; both `impede` and `atencao` use `alert`, which
  // screen readers read out at once.
  const aviso = recado && (
    <Aviso gravidade={recado.tom} papel={recado.tom === 'certo' ? 'status' : 'alert'}>
      {recado.texto}
    </Aviso>
  )
  // Until the first answer arrives there is no page to draw. If the opening call fails, `pagina`
  // stays null and the notice takes the skeleton's place.
  if (!pagina) return <PaginaDoLink titulo="A sua equipe">{aviso || <Esqueleto linhas={5} />}</PaginaDoLink>
  const { empresa, equipe } = pagina
  return (
    <PaginaDoLink
      marca={pagina.marca}
      titulo={`Equipe da ${empresa.nome}`}
      apoio="Só quem está nesta lista pode receber credencial para os eventos."
    >
      <form
        className="flex flex-col gap-4"
        onSubmit={evento => {
          // Without this the browser would submit the form itself and reload the page, losing the
          // state.
          evento.preventDefault()
          void salvar()
        }}
      >
        <CamposDaPessoa form={form} mudar={mudanca => setForm(antes => ({ ...antes, ...mudanca }))} />
        {aviso}
        <Botao type="submit" className="min-h-12" disabled={ocupado}>
          Pôr na equipe
        </Botao>
      </form>
      <section>
        <h2 className="font-semibold text-slate-900">Na equipe ({equipe.length})</h2>
        {!equipe.length && <p className="text-sm text-slate-600">Ninguém ainda.</p>}
        <ul className="divide-y divide-slate-100">
          {equipe.map(pessoa => (
            <li key={pessoa.id} className="flex items-center gap-3 py-2.5 text-sm">
              <span className="min-w-0 flex-1">
                <span className="block font-medium text-slate-900">{pessoa.nome}</span>
                <span className="text-slate-600 tabular-nums">
                  {[pessoa.funcao, pessoa.cpfMascarado].filter(Boolean).join(' · ')}
                </span>
              </span>
              <Botao variante="secundario" disabled={ocupado} onClick={() => void remover(pessoa)}>
                Tirar
              </Botao>
            </li>
          ))}
        </ul>
      </section>
    </PaginaDoLink>
  )
}
