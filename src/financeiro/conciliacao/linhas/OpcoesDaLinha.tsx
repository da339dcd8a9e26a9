/*
 * Offers the manual ways to settle a line, as cards of which one at most is open. The likeliest
 * card is chosen on mounting, and from then on a single state value follows what the person picks.
 * Each card gets its open flag and its impediment from the same helper, and the forms share one
 * cancel that closes whichever is open. Ignoring has its small form here; the other forms come
 * from their own modules.
 */
import { useState } from 'react'
import { motivoValido } from '../casar/linha'
import type { PropsDaLinha, PropsDoFormulario } from './bancada'
import { FormularioDeTransferencia, outraContaProvavel } from './FormularioDeTransferencia'
import { contasJuntas, FormularioDeVarios } from './FormularioDeVarios'
import { despesaCerta, FormularioDeDespesa, FormularioDeRecebimento } from './formulariosDeCriar'
import { BotoesDaOpcao, CartaoDeOpcao, MotivoDeIgnorar } from './pecas'
import { recusaDoRecebimentoAvulso } from './sugestaoDaCobranca'

type Opcao = 'varios' | 'criar' | 'transferir' | 'ignorar'

/**
 * The reason lives in this component, so it is lost if the card unmounts its content. Confirming
 * stays disabled until motivoValido accepts the text.
 */
function CaixaDeIgnorar({ linha, bancada: { trabalho, acoes }, aoCancelar }: PropsDoFormulario) {
  const [motivo, setMotivo] = useState('')
  return (
    <>
      <MotivoDeIgnorar
        pergunta="Por que ignorar esta linha? Fica registrado com o seu nome."
        motivo={motivo}
        aoMudar={setMotivo}
      />
      <BotoesDaOpcao
        rotulo="Ignorar"
        ocupado={!!trabalho.ocupado}
        desabilitado={!motivoValido(motivo)}
        aoConfirmar={() => acoes.ignorarLinha(linha, motivo)}
        aoCancelar={aoCancelar}
      />
    </>
  )
}

/**
 * The order is the priority: a probable transfer wins over joined bills, and these win over
 * creating an entry. Null leaves every card closed, and "ignorar" is never suggested, so that
 * choice stays with the person.
 */
function opcaoProvavel(props: PropsDaLinha): Opcao | null {
  const { linha } = props
  if (outraContaProvavel(props)) return 'transferir'
  if (contasJuntas(linha).length) return 'varios'
  return linha.categoriaSugerida || despesaCerta(linha) ? 'criar' : null
}

export function OpcoesDaLinha(props: PropsDaLinha) {
  const { linha, bancada } = props
  const [{ conta }, { cobrancaDaLinha, faltaLerTransferencias }] = [bancada.trabalho, bancada.dados]
  // The function form runs the guess only on mounting. Later changes to the line do not move the
  // person away from the card they chose.
  const [aberta, setAberta] = useState(() => opcaoProvavel(props))
  const formulario = { ...props, aoCancelar: () => setAberta(null) }
  // An impediment closes the card without erasing the choice. If "transferir" was the guess and
  // the account is still unknown, the card stays shut with its reason, and opens by itself once
  // the account is known and nothing else blocks it.
  const opcao = (qual: Opcao, impedimento?: string | false | null) => ({
    impedimento,
    aberta: aberta === qual && !impedimento,
    aoEscolher: () => setAberta(qual),
  })
  // False for any amount other than zero. A zero line falls into the expense branch below, which
  // is why that card checks this and the receipt card, shown only above zero, has no need to.
  const semValor = !linha.valorCentavos && 'Esta linha não tem valor.'

  return (
    <>
      <CartaoDeOpcao
        titulo="Este pagamento cobre mais de um lançamento, ou conciliar uma parte"
        explicacao="Escolha os títulos, e quanto deste dinheiro vai para cada um."
        {...opcao('varios', semValor)}
      >
        <FormularioDeVarios {...formulario} />
      </CartaoDeOpcao>
      {linha.valorCentavos > 0 ? (
        <CartaoDeOpcao
          titulo="Criar um recebimento"
          explicacao="Um cliente pagou sem fatura: nasce um recebimento, que conta como venda. Devolução, empréstimo e rendimento não são venda: ignore a linha."
          {...opcao('criar', recusaDoRecebimentoAvulso(cobrancaDaLinha(linha.transacao)))}
        >
          <FormularioDeRecebimento {...formulario} />
        </CartaoDeOpcao>
      ) : (
        <CartaoDeOpcao
          titulo="Criar uma despesa"
          explicacao="Tarifa ou débito que ninguém lançou: nasce uma despesa já paga."
          {...opcao('criar', semValor)}
        >
          <FormularioDeDespesa {...formulario} aoEscolherTitulos={() => setAberta('varios')} />
        </CartaoDeOpcao>
      )}
      <CartaoDeOpcao
        titulo="Transferência entre contas"
        explicacao="O dinheiro só mudou de conta: não é receita nem despesa."
        {...opcao(
          'transferir',
          semValor || (!conta && 'Diga de qual conta é este extrato antes.') || faltaLerTransferencias,
        )}
      >
        {conta && <FormularioDeTransferencia conta={conta} {...formulario} />}
      </CartaoDeOpcao>
      <CartaoDeOpcao
        titulo="Ignorar a linha"
        explicacao="Nada é lançado, e ela não volta a ser pedida."
        {...opcao('ignorar')}
      >
        <CaixaDeIgnorar {...formulario} />
      </CartaoDeOpcao>
    </>
  )
}
