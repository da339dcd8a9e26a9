/*
 * Lists the accounts that pay and lets the user add, edit or delete them. The accounts are stored
 * as one list, so `salvar` and `excluir` build a whole new list and pass it to
 * `gravarContasQuePagam` next to the one they started from. Accounts are matched by
 * `chaveDaContaQuePaga`, which also detects duplicates. After a successful write `aoEscolher`
 * tells the parent which account to select, if there is one.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { nomeDoBanco } from '@/data/tabelas/bancos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { chaveDaContaQuePaga, comDigito, rotuloDaContaQuePaga } from './contaQuePaga'
import { FormularioDaContaQuePaga } from './FormularioDaContaQuePaga'
import type { ContaDaRemessa } from './tipos'
import { gravarContasQuePagam, useContasQuePagam } from './useContasQuePagam'

interface Props {
  /** A que acabou de ser salva; nenhuma, depois de uma exclusão. */
  aoEscolher: (conta?: ContaDaRemessa) => void
  aoFechar: () => void
}

/**
 * Details with an empty value are left out of the question, so an incomplete account shows no
 * blank lines.
 */
const confirmarExclusao = ({ bancoCodigo, agencia, agenciaDv, conta, contaDv, nomeEmpresa }: ContaDaRemessa) =>
  pedirConfirmacao({
    titulo: 'Excluir a conta bancária?',
    tom: 'perigo',
    mensagem: 'A conta deixa de aparecer na hora de gerar o arquivo de pagamento. Remessas já geradas não mudam.',
    detalhes: [
      { rotulo: 'Banco', valor: nomeDoBanco(bancoCodigo) },
      { rotulo: 'Agência', valor: comDigito(agencia, agenciaDv) },
      { rotulo: 'Conta', valor: comDigito(conta, contaDv) },
      { rotulo: 'Empresa', valor: nomeEmpresa },
    ].filter(({ valor }) => valor),
    confirmar: 'Excluir a conta',
    cancelar: 'Manter',
  })

export function JanelaDasContasQuePagam({ aoEscolher, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  const { contas } = useContasQuePagam()
  // Three states: undefined keeps the form closed, an empty object opens it for a new account, and
  // an object with `conta` opens it for editing.
  const [editando, setEditando] = useState<{ conta?: ContaDaRemessa }>()
  // Gives -1 both for no account and for one whose key is not in the list; `salvar` tells the two
  // apart by testing `aberta`.
  const posicaoDe = (conta?: ContaDaRemessa) =>
    conta ? contas.map(chaveDaContaQuePaga).indexOf(chaveDaContaQuePaga(conta)) : -1

  async function salvar(conta: ContaDaRemessa) {
    const aberta = editando?.conta
    // Looks up the account as it was opened, not as typed, because the edit may have changed the
    // very fields that form the key.
    const posicao = posicaoDe(aberta)
    // Without this stop, `contas.with(-1, nova)` would count from the end and replace the last
    // account of the list.
    if (aberta && posicao < 0)
      throw new Error('Outra pessoa trocou ou tirou esta conta enquanto você editava. Abra de novo e confira.')
    // An edit may keep its own key. Editing position 1, a match at 1 passes and a match at 0 is
    // refused; for a new account `posicao` is -1, so a match anywhere is refused.
    const igual = posicaoDe(conta)
    if (igual >= 0 && igual !== posicao) throw new Error('Esta conta já está cadastrada.')
    // Takes three versions: the account as opened, as typed and as it stands in the list now. A
    // new account has nothing to reconcile and goes in as typed.
    const nova = aberta ? juntarOuRecusar(aberta, conta, contas[posicao]!) : conta
    // `with` returns a copy and leaves `contas` untouched, so the first argument is still the list
    // as it was before the change.
    await gravarContasQuePagam(contas, aberta ? contas.with(posicao, nova) : [...contas, nova])
    // Comes after the write, so a save that fails does not change the selected account.
    aoEscolher(nova)
  }

  async function excluir(conta: ContaDaRemessa) {
    // Null marks a cancelled question: nothing is written and there is no success text.
    if (!(await confirmarExclusao(conta))) return null
    // Compares by object, not by key. This works because the clicked row comes from this same
    // `contas`; a copy of the account would match nothing and remove nothing.
    const restantes = contas.filter(outra => outra !== conta)
    await gravarContasQuePagam(contas, restantes)
    aoEscolher()
    return 'Conta removida.'
  }

  return (
    <>
      <Janela
        open
        title="Contas bancárias"
        subtitulo="As contas de onde saem os arquivos de pagamento."
        aoFechar={aoFechar}
        footer={<Botao onClick={() => setEditando({})}>Nova conta</Botao>}
      >
        {!contas.length && (
          <MensagemVazia message="Nenhuma conta aqui. As de Contas & Saldos não bastam: o arquivo pede também o convênio que o banco dá." />
        )}
        <ul className="divide-y divide-slate-200 text-sm">
          {contas.map(conta => (
            <li key={chaveDaContaQuePaga(conta)} className="flex items-center gap-1 py-2">
              <div className="min-w-0 flex-1">
                <ComApoio apoio={[`Agência ${comDigito(conta.agencia, conta.agenciaDv)} · CNPJ ${conta.cnpj}`]}>
                  {rotuloDaContaQuePaga(conta)}
                </ComApoio>
              </div>
              <BotaoIcone title="Editar a conta" onClick={() => setEditando({ conta })}>
                <Pencil aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title="Excluir a conta"
                disabled={gravando}
                onClick={() => gravar(() => excluir(conta), 'remover a conta')}
              >
                <Trash2 aria-hidden size={16} />
              </BotaoIcone>
            </li>
          ))}
        </ul>
      </Janela>
      {editando && (
        <FormularioDaContaQuePaga conta={editando.conta} aoSalvar={salvar} aoFechar={() => setEditando(undefined)} />
      )}
    </>
  )
}
