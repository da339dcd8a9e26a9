/*
 * Offers to link a loose invoice to one of the client's contracts. The contracts are first cut by
 * their terminations, then contratosParaLigar splits them into those of the month and those the
 * client no longer has. The chosen contract decides whether the user must say what the invoice
 * charges, and whether the invoice is a forecast decides if a reason is required. ligar sends only
 * the answers that apply.
 */
import { useState } from 'react'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { motivoBasta } from '../../aprovar/alcadaDoFaturamento'
import { contratosAteOEncerramento } from '../../contratos/contratoSituacao'
import { duvidaDoQueCobra, type OQueCobra } from '../../contratos/mesCobrado'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { EscolhaDoQueCobra, useMesDoContrato } from '../../receber/EscolhaDoQueCobra'
import { contratosParaLigar } from '../../receber/ligarAoContrato'
import type { Contrato, Fatura } from '../../tipos'

type Opcoes = ReturnType<typeof contratosParaLigar>['opcoes']

/**
 * Counts on at least one option in the two lists together, which the component checks before
 * rendering the block. That is why jaNaoTem[0] is there when doMes is empty.
 */
function oQueTem(doMes: Opcoes, jaNaoTem: Opcoes): string {
  if (doMes.length > 1) return `O cliente tem ${doMes.length} contratos neste mês — escolha o desta fatura.`
  if (doMes[0]) return `O cliente tem o contrato ${doMes[0].rotulo}.`
  return jaNaoTem.length > 1
    ? `O cliente já teve ${jaNaoTem.length} contratos — escolha o desta fatura.`
    : `O cliente já teve o contrato ${jaNaoTem[0]?.rotulo}.`
}

export function LigarAoContrato({ fatura, contratos: todos }: { fatura: Fatura; contratos: readonly Contrato[] }) {
  const contratos = contratosAteOEncerramento(todos, useCollection('contratos_encerramentos').data)
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura })
  const [escolhido, setEscolhido] = useState('')
  const [motivo, setMotivo] = useState('')
  const [aviso, setAviso] = useState('')
  const { sugerido, opcoes: doMes, jaNaoTem } = contratosParaLigar(fatura, contratos)
  const opcoes = [...doMes, ...jaNaoTem]
  // The user's pick comes first, then the suggestion, then a sole option. With several options and
  // no suggestion it stays empty, and the button stays disabled.
  const contratoId = escolhido || sugerido || (opcoes.length === 1 ? opcoes[0]!.id : '')
  // A contract from jaNaoTem can only be linked as an extra charge, so the question is skipped and
  // 'a-mais' is sent.
  const soAMais = jaNaoTem.some(({ id }) => id === contratoId)
  const prevista = faturaPrevista(fatura)
  // Being a hook, it must run even when no contract is chosen; find then passes undefined.
  const mes = useMesDoContrato(
    contratos.find(({ id }) => id === contratoId),
    fatura,
  )
  // Asks only when mes.vivas has entries or duvidaDoQueCobra finds a doubt about the amount.
  const perguntar = !soAMais && (mes.vivas.length > 0 || !!duvidaDoQueCobra(fatura, mes.valorCentavos))
  // Starts blank so that the user has to answer: while the question is on screen, the button waits
  // for it.
  const [cobra, setCobra] = useState<OQueCobra | ''>('')

  async function ligar() {
    // Spreading false adds no field. An answer given for one contract stays in state after
    // switching to another, and testing perguntar here keeps it out of a request where it was not
    // asked. The two cobra lines cannot both apply, since soAMais turns perguntar off.
    const pedido = {
      faturaId: fatura.id,
      contratoId,
      ...(!prevista && { motivo }),
      ...(perguntar && cobra && { cobra }),
      ...(soAMais && { cobra: 'a-mais' as const }),
    }
    // The server's text is kept in aviso, while the returned phrase goes to gravar. If the action
    // fails, neither happens.
    setAviso((await acaoDaFatura({ acao: 'ligar-ao-contrato', ...pedido })).texto)
    return prevista
      ? 'Fatura ligada ao contrato — retenções e dados fiscais vieram dele.'
      : 'Fatura ligada ao contrato.'
  }

  // Ligada, o bloco some; o que o servidor avisou continua à vista.
  if (!opcoes.length || faturaCancelada(fatura)) return aviso && <Aviso className="mt-3">{aviso}</Aviso>
  // The button needs a contract, an answer if asked, and a sufficient reason unless the invoice is
  // a forecast.
  return (
    <BlocoDaJanela titulo="Esta fatura não está ligada ao contrato" apoio={oQueTem(doMes, jaNaoTem)}>
      <div data-sem-aviso className="flex flex-col gap-3">
        {opcoes.length > 1 && (
          <CampoForm label="Contrato desta fatura">
            <Selecao value={contratoId} aoEscolher={setEscolhido} vazio="Escolha o contrato" opcoes={opcoes} />
          </CampoForm>
        )}
        <p className="text-sm text-slate-600">
          {prevista
            ? 'Ligada, ela passa a reter pelo contrato e a nota usa o serviço fiscal dele.'
            : 'Ligada, a nota usa o serviço fiscal do contrato. O valor e as retenções gravados não mudam.'}
        </p>
        {soAMais && (
          <p className="text-sm text-slate-600">
            Neste mês o contrato já é de outro cliente: liga-se como cobrança a mais, a quem a fatura diz.
          </p>
        )}
        {perguntar && <EscolhaDoQueCobra mes={mes} valor={cobra} aoMudar={setCobra} />}
        {!prevista && (
          <CampoForm label="Por que está ligando? (fica na trilha da fatura)">
            <CampoTexto
              placeholder="Ex.: lançada como avulsa antes do contrato estar no sistema."
              value={motivo}
              aoMudar={setMotivo}
            />
          </CampoForm>
        )}
        <Botao
          variante="secundario"
          className="w-fit"
          disabled={gravando || !contratoId || (perguntar && !cobra) || (!prevista && !motivoBasta(motivo))}
          onClick={() => gravar(ligar, 'a ligação ao contrato')}
        >
          Ligar ao contrato
        </Botao>
      </div>
    </BlocoDaJanela>
  )
}
