/*
 * Builds the Pix remittance from the marked accounts and asks for its file.
 * `escolherParaRemessaPix` splits the accounts into those that enter and those left out with a
 * reason, and the ones that enter drive the rest: the suggested payer, the check for changed keys
 * and the total. On confirmation `montarPedido` validates and freezes the request, and `fazer`
 * sends it and then tells the parent. A sent request is kept in state so that it can be repeated.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { type ReactNode, useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useAprovacaoDosPagamentos } from '../aprovar/useAprovacao'
import { useEntreEmpresas } from '../entreEmpresas/useEntreEmpresas'
import { textoEntreEmpresas } from '../entreEmpresas/veredictoDaBaixa'
import { FormularioDaDespesa } from '../pagar/lancar/FormularioDaDespesa'
import { ChavesPorConferir } from './ChavesPorConferir'
import { ContaEDataDaRemessa, useContaDaRemessa } from './ContaEDataDaRemessa'
import { lerChavesTrocadas } from './chavesTrocadas'
import { chaveDaContaQuePaga, contaDeQuemDeve, remessaEntreEmpresas } from './contaQuePaga'
import { escolherParaRemessaPix } from './escolherParaRemessaPix'
import { gerarEBaixarRemessa } from './gerarRemessa'
import { chaveDoPagamento } from './pagamentos'
import { erroDaDataDaRemessa, recusaDaRemessa, SEM_CONTA_QUE_PAGA } from './recusaDaRemessa'
import type { ContaDaRemessa } from './tipos'

/**
 * `aoAbrir` is given for the accounts left out, where opening the account lets the user correct
 * it; without it the line has no button.
 */
interface PropsDaLinha {
  quem: string
  centavos: number
  children: ReactNode
  aoAbrir?: () => void
}

const Linha = ({ quem, centavos, children, aoAbrir }: PropsDaLinha) => (
  <li className="flex gap-3 py-2">
    <div className="min-w-0 flex-1 wrap-anywhere">
      <p className="font-medium text-slate-900">{quem}</p>
      <p className="text-xs text-slate-600">{children}</p>
    </div>
    <span className="whitespace-nowrap tabular-nums">{formatarCentavos(centavos)}</span>
    {aoAbrir && (
      <Botao variante="escritorio" aria-label={`Abrir e editar: ${quem}`} onClick={aoAbrir}>
        Abrir
      </Botao>
    )}
  </li>
)

/**
 * Says when the company that owes and the one that pays differ. With no such difference it shows
 * nothing; a blocked pair shows the refusal as an impediment, and an allowed one just a notice
 * naming both companies.
 */
function AvisoDaPagadora({ despesas, conta }: { despesas: Despesa[]; conta: ContaDaRemessa }) {
  const { nomeDaEmpresa, ...grupo } = useEntreEmpresas()
  const { entre, bloqueado, recusa } = remessaEntreEmpresas(despesas, conta, grupo) ?? {}
  if (!entre) return null
  if (bloqueado) return <Aviso gravidade="impede">{recusa}</Aviso>
  return (
    <Aviso>
      {textoEntreEmpresas('pagar', nomeDaEmpresa(entre.empresaDoTituloId), nomeDaEmpresa(entre.empresaDaContaId))}
    </Aviso>
  )
}

interface Props {
  despesas: readonly Despesa[]
  aoGerar: () => void
  aoFechar: () => void
}

export function JanelaDaRemessa({ despesas, aoGerar, aoFechar }: Props) {
  const { empresas } = useEntreEmpresas()
  const { fornecedores, ...dosFornecedores } = useFornecedores()
  const { regras, carregando } = useAprovacaoDosPagamentos(despesas)
  // The order matters: the suppliers and the limit rule come after the spread, so they win over
  // fields of the same name in the policy.
  const cadastros = { ...regras.politica, fornecedores, travaPorLimite: regras.porLimite }
  const { entram, fora, pagamentos, totalCentavos, problemas } = escolherParaRemessaPix(despesas, cadastros)
  const queEntram = entram.map(({ despesa }) => despesa)
  // The suggestion looks at the accounts that enter, not at all the marked ones, so it can change
  // while the readings arrive. A choice made by the user takes precedence over it.
  const pagadora = useContaDaRemessa(contas => contaDeQuemDeve(contas, queEntram, empresas))
  const { conta } = pagadora
  // `novoId` is passed, not called, so it runs once. The key stays the same through renders and
  // new attempts in this window; opening the window again makes another.
  const [chave] = useState(novoId)
  const [dataPagamento, setDataPagamento] = useState(hoje)
  // Se a resposta se perde, as contas já aparecem "em remessa": o mesmo pedido, repetido, traz o arquivo que saiu.
  const [enviado, setEnviado] = useState<Parameters<typeof gerarEBaixarRemessa>[0]>()

  // O que falta a uma conta corrige-se daqui: salva, ela entra no arquivo.
  const [aCorrigir, setACorrigir] = useState<Despesa | null>(null)

  const leitura = estadoDasLeituras(pagadora.leitura, dosFornecedores, { carregando })

  // Uma chave que muda com a janela aberta também se confere.
  const doArquivo = leitura.carregando ? [] : entram.map(({ despesa, chavePix }) => `${despesa.id} ${chavePix}`)
  // The reading is keyed by the ids and Pix keys joined as text: if d1 goes from key A to key B,
  // the text changes and the check is made again. Nothing entering, or a list still loading, gives
  // null and there is no check to make.
  const conferencia = useLeitura(doArquivo.join() || null, () =>
    lerChavesTrocadas({ ids: queEntram.map(({ id }) => id) }),
  )
  // With no account entering, the length is 0 and the result is an empty list, whatever an earlier
  // check had found.
  const trocadas = (doArquivo.length && conferencia.atual?.valor) || []
  const [conferidas, setConferidas] = useState<string[]>([])

  // False means no error. Each changed key must be marked, so with two changed and one marked the
  // form still refuses.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    chaves: trocadas.some(({ id }) => !conferidas.includes(id)) && 'Confira e marque cada chave que mudou.',
    conta: !conta && SEM_CONTA_QUE_PAGA,
    dataPagamento: erroDaDataDaRemessa(dataPagamento, hoje()),
  }))

  // Ends in one of four ways: the earlier request, undefined when the fields have errors to show,
  // an exception with the reason for a refusal, or a new request.
  function montarPedido() {
    // Comes before the validation on purpose: once the accounts are in the remittance none enters
    // any more, and the checks below would refuse the repeat for having zero accounts.
    if (enviado && !entram.length) return enviado
    if (cobrarErros() || !conta) return
    const recusa = recusaDaRemessa(dataPagamento, hoje(), entram.length)
    if (recusa) throw new Error(recusa)
    // Ids, total and checked keys come from the same render, so the request carries what the user
    // had on screen when confirming.
    return {
      chave,
      ids: queEntram.map(({ id }) => id),
      dataPagamento,
      contaQuePaga: chaveDaContaQuePaga(conta),
      totalVistoCentavos: totalCentavos,
      chavesConferidas: conferidas,
    }
  }

  // Leaves without doing anything while the readings load or when one has failed, since the split
  // of accounts could then be incomplete.
  async function fazer() {
    if (leitura.carregando || leitura.erro) return
    const pedido = montarPedido()
    if (!pedido) return
    // Kept before the call, not after it: if the answer is lost the `await` throws, and the
    // request has to be there already for the next attempt.
    setEnviado(pedido)
    const aviso = await gerarEBaixarRemessa(pedido)
    // Runs only after the file came back. On a failure the parent keeps its marks.
    aoGerar()
    return aviso
  }

  // Holds the button until the key check answers. With nothing entering there is no check to wait
  // for, and the button must stay free so that a sent request can be repeated.
  const espera = doArquivo.length > 0 && !conferencia.atual
  return (
    <>
      <JanelaDeAcao
        size="lg"
        title="Arquivo Pix para o banco"
        subtitulo="Uma remessa CNAB 240, para subir no internet banking."
        aoFechar={aoFechar}
        principal={{ rotulo: 'Gerar o arquivo', oQueSeFazia: 'gerar o arquivo do banco', espera, fazer }}
      >
        <AguardarLeitura leitura={leitura} oQue="os lançamentos">
          {!conta && <Aviso>Antes cadastre a conta que paga no botão “Contas bancárias”.</Aviso>}
          <ContaEDataDaRemessa pagadora={pagadora} data={dataPagamento} aoMudarData={setDataPagamento} erros={erros} />
          {conta && <AvisoDaPagadora despesas={queEntram} conta={conta} />}
          {conferencia.atual?.erro && (
            <ErroComTentar mensagem={mensagemDeErro(conferencia.atual.erro, 'ver se alguma chave Pix mudou')} />
          )}
          {trocadas.length > 0 && (
            <ChavesPorConferir
              trocadas={trocadas}
              conferidas={conferidas}
              aoConferir={setConferidas}
              erro={erros.chaves}
            />
          )}
          {problemas.map(({ nome, motivo }) => (
            <Aviso key={nome} gravidade="impede">{`${nome}: ${motivo}`}</Aviso>
          ))}
          <BlocoDaJanela
            titulo={`Entram no arquivo: ${pagamentos.length} pagamento(s) · ${formatarCentavos(totalCentavos)}`}
          >
            <ul aria-label="Entram no arquivo" className="divide-y divide-slate-200">
              {pagamentos.map(pagamento => (
                <Linha key={pagamento.id} quem={pagamento.nome} centavos={pagamento.valorCentavos}>
                  {pagamento.referencia} · PIX {chaveDoPagamento(pagamento)}
                </Linha>
              ))}
            </ul>
          </BlocoDaJanela>
          {fora.length > 0 && (
            <BlocoDaJanela titulo={`Ficam de fora: ${fora.length}`}>
              <ul aria-label="Ficam de fora" className="divide-y divide-slate-200">
                {fora.map(({ despesa, quem, valorCentavos, motivo }) => (
                  <Linha key={despesa.id} quem={quem} centavos={valorCentavos} aoAbrir={() => setACorrigir(despesa)}>
                    {motivo}
                  </Linha>
                ))}
              </ul>
            </BlocoDaJanela>
          )}
        </AguardarLeitura>
      </JanelaDeAcao>
      {aCorrigir && <FormularioDaDespesa despesa={aCorrigir} aoFechar={() => setACorrigir(null)} />}
    </>
  )
}
