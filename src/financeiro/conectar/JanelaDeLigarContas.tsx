/*
 * Asks which system account should receive each account the bank has authorized, then records the
 * links one by one. Each bank account starts with its existing link or a proposed match, and the
 * user can change it, leave an unlinked one out or have a new account created. Choices are held in
 * an array parallel to pendente.contas, so both must keep the same order. On success or dismissal
 * the caller receives the number of linked accounts.
 */
import { useState } from 'react'
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import { hoje } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { useEmpresa } from '@/sessao/empresa'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type ContaFinanceira, ehCaixa } from '../contas/tipos'
import { bancoVincularConta } from './chamadas'
import { contaProposta, novaContaDoBanco } from './conexao'
import type { LigacaoPendente } from './tipos'

const frase = (falha: unknown) => `Não consegui ligar as contas: ${motivoDoErro(falha)}.`

/** Nenhum registro tem barra no id. */
const NOVA = '/nova'

interface Props {
  pendente: LigacaoPendente
  contas: readonly ContaFinanceira[]
  /**
   * Receives a count that can be zero, for example when the window is dismissed before anything
   * was linked.
   */
  aoTerminar: (ligadas: number) => void
}

export function JanelaDeLigarContas({ pendente, contas, aoTerminar }: Props) {
  const { conexaoId, instituicao } = pendente
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  const empresas = empresasAtivas(empresasVisiveis)
  // A missing ativo counts as active, since only an explicit false excludes the account. Cash
  // boxes are left out because they cannot receive a bank statement.
  const oferecidas = contas.filter(conta => conta.ativo !== false && !ehCaixa(conta))
  // Both the connection and the provider's account id must match. The result also decides whether
  // "Não ligar" is offered: an account already linked can be moved here, but not unlinked.
  const jaLigada = (idNoProvedor: string) =>
    contas.find(conta => conta.conexaoId === conexaoId && conta.contaNoProvedor === idNoProvedor)?.id
  // An existing link wins over a proposal. The initializer runs only on the first render, so a
  // later change in contas does not undo what the user chose.
  const [escolhas, setEscolhas] = useState(() =>
    pendente.contas.map(noBanco => jaLigada(noBanco.idNoProvedor) ?? contaProposta(noBanco, oferecidas)),
  )
  // Empty means the user has not picked a company. The value in use is then derived on every
  // render: the selected company if it is in the active list, else the first one, else an empty
  // string.
  const [escolhida, setEmpresaId] = useState('')
  // Quem volta do banco cai aqui antes de chegarem as empresas.
  const empresaId = escolhida || (empresas.find(({ id }) => id === empresaSelecionada) ?? empresas[0])?.id || ''
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase, mostrarErro: setErro })
  // `with` returns a copy, and the updater form applies each change to the latest array, so
  // successive calls do not lose one another.
  const escolher = (i: number, id: string) => setEscolhas(atuais => atuais.with(i, id))

  async function ligar() {
    // Links are made in sequence, and an exception stops the loop. Accounts before the failure
    // stay linked, and a retry goes through all the choices again from the start.
    for (const [i, noBanco] of pendente.contas.entries()) {
      let contaFinanceiraId = escolhas[i]
      // An empty choice is "Não ligar", so the bank account is skipped.
      if (!contaFinanceiraId) continue
      if (contaFinanceiraId === NOVA) {
        const nova = novaContaDoBanco(noBanco, instituicao.nome, empresaId, hoje())
        // The new id goes into the local variable as well as into state, because escolhas in this
        // closure still holds NOVA when the link is made.
        contaFinanceiraId = await addItem('contas_financeiras', nova)
        // Se o passo seguinte falhar, tentar de novo não cria outra.
        escolher(i, contaFinanceiraId)
      }
      await bancoVincularConta({ conexaoId, idNoProvedor: noBanco.idNoProvedor, contaFinanceiraId })
    }
    return ''
  }

  // Counts the links found in contas, not the choices on screen. With two accounts in the bank,
  // one already linked and one merely selected, dismissing reports 1.
  const desistir = () => aoTerminar(pendente.contas.filter(({ idNoProvedor }) => jaLigada(idNoProvedor)).length)
  return (
    <Janela
      open
      salvando={gravando}
      title={`Contas do ${instituicao.nome}`}
      aoFechar={desistir}
      footer={
        <>
          <Botao variante="fantasma" onClick={desistir}>
            Agora não
          </Botao>
          <Botao
            disabled={gravando}
            onClick={async () => (await gravar(ligar)) && aoTerminar(escolhas.filter(Boolean).length)}
          >
            Ligar as contas
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">Diga em qual conta do sistema entra o extrato de cada uma.</p>
        {pendente.contas.map(({ idNoProvedor, nome, numero, saldoCentavos }, i) => (
          <CampoForm
            key={idNoProvedor}
            label={`${nome} ${numero}`}
            hint={saldoCentavos === undefined ? undefined : `Saldo no banco: ${formatarCentavos(saldoCentavos)}`}
          >
            <Selecao value={escolhas[i]} aoEscolher={valor => escolher(i, valor)}>
              {!jaLigada(idNoProvedor) && <option value="">Não ligar</option>}
              <option value={NOVA}>Criar uma conta nova</option>
              {oferecidas.map(({ id, apelido }) => (
                <option key={id} value={id}>
                  {apelido}
                </option>
              ))}
            </Selecao>
          </CampoForm>
        ))}
        {escolhas.includes(NOVA) && empresas.length > 1 && (
          <CampoForm label="Empresa das contas novas">
            <Selecao value={empresaId} aoEscolher={setEmpresaId} opcoes={empresas} />
          </CampoForm>
        )}
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
