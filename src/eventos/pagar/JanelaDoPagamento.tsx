import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { Download } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { BOM_UTF8 } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { chaveDaContaQuePaga, rotuloDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { JanelaDasContasQuePagam } from '@/financeiro/remessa/JanelaDasContasQuePagam'
import { conferirPagamentosDaRemessa } from '@/financeiro/remessa/pagamentos'
import { useContasQuePagam } from '@/financeiro/remessa/useContasQuePagam'
import { pixTrocadoHaPouco } from '@/noites/alinhar/pixTrocado'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { ExplicacaoSemValores } from '../montar/ExplicacaoSemValores'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { usePodeVerValores } from '../noite/useEventosValores'
import { avisoDePixTrocado } from './avisoDePixTrocado'
import { type ElegibilidadeDePagamento, elegibilidadeDoPagamento, pagamentosDasDiarias } from './elegibilidade'
import { montarListaDePagamento, nomeDaListaDePagamento } from './listaDePagamento'
import { segundaViaDaRemessaDoEvento } from './segundaVia'

const gerarRemessaDoEvento = noServidor<typeof import('./servidor/gerarRemessaDoEvento.funcao')>('gerarRemessaDoEvento')

const trocaram = (itens: readonly ElegibilidadeDePagamento[]) =>
  itens.filter(({ prestador }) => pixTrocadoHaPouco(prestador)).map(({ presenca }) => presenca.prestadorNome)

export function JanelaDoPagamento(props: PropsDoGesto) {
  return usePodeVerValores() ? (
    <Pagamento {...props} />
  ) : (
    <ExplicacaoSemValores acao="remessa" aoFechar={props.aoFechar} />
  )
}

function Pagamento({ evento, dados, aoFechar }: PropsDoGesto) {
  const { contas } = useContasQuePagam()
  const [chave] = useState(novoId)
  const [escolhida, setEscolhida] = useState('')
  const [dataPagamento, setDataPagamento] = useState(hoje)
  const [vendoContas, setVendoContas] = useState(false)
  const { gravar } = useGravacao({ frase: mensagemDaRecusa })
  const prestadores = useMemo(() => mapaPorId(dados.prestadores), [dados.prestadores])
  const itens = elegibilidadeDoPagamento(dados.presencasIdx.get(evento.id) ?? [], prestadores)
  const elegiveis = itens.filter(({ motivo }) => !motivo)
  const pagamentos = pagamentosDasDiarias(elegiveis)
  const total = pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const problemas = conferirPagamentosDaRemessa(pagamentos)
  const conta = contas.find(uma => chaveDaContaQuePaga(uma) === escolhida) ?? contas[0]
  const geradas = dados.remessas.filter(r => r.eventoId === evento.id && r.status === 'gerada')

  async function gerar() {
    if (!conta) throw recusa('Escolha a conta bancária.')
    const comCuidado = trocaram(elegiveis)
    if (comCuidado.length && !(await avisoDePixTrocado(comCuidado, 'Gerar a remessa assim mesmo')))
      throw recusa('Confira as chaves e gere de novo.')
    const { conteudo, nomeArquivo, totalRegistros, totalCentavos } = await gerarRemessaDoEvento({
      chave,
      presencaIds: (elegiveis.length ? elegiveis : itens).map(({ presenca }) => presenca.id),
      contaQuePaga: chaveDaContaQuePaga(conta),
      dataPagamento,
      totalVistoCentavos: total,
    })
    baixarArquivoDeTexto(conteudo, nomeArquivo)
    return `Remessa gerada: ${totalRegistros} pagamento(s) · ${formatarCentavos(totalCentavos)}. Suba no internet banking.`
  }

  const baixarLista = () =>
    gravar(async () => {
      if (!itens.length) throw recusa('Nenhuma presença registrada neste evento.')
      const comCuidado = trocaram(itens)
      if (comCuidado.length && !(await avisoDePixTrocado(comCuidado, 'Baixar a lista assim mesmo'))) return null
      baixarArquivoDeTexto(BOM_UTF8 + montarListaDePagamento(itens), nomeDaListaDePagamento(evento), 'text/csv')
      const semPix = itens.filter(({ pix }) => !pix).length
      return semPix
        ? `Lista baixada — ATENÇÃO: ${semPix} pessoa(s) sem chave PIX no cadastro.`
        : 'Lista de pagamento baixada.'
    }, 'baixar a lista')
  const baixarDeNovo = (remessaId: string) =>
    gravar(async () => {
      const { conteudo, nomeArquivo } = await segundaViaDaRemessaDoEvento({ remessaId })
      baixarArquivoDeTexto(conteudo, nomeArquivo)
      return `Arquivo ${nomeArquivo} baixado de novo. Só o suba se ele ainda não foi ao banco.`
    }, 'baixar o arquivo')

  return (
    <>
      <JanelaDeAcao
        size="lg"
        title="Pagar as diárias"
        subtitulo={nomeDoEvento(evento)}
        aoFechar={aoFechar}
        principal={{ rotulo: 'Gerar a remessa', oQueSeFazia: 'gerar a remessa', fazer: gerar }}
      >
        {evento.status === 'Cancelado' && <Aviso gravidade="impede">O evento foi cancelado: não há o que pagar.</Aviso>}
        {!conta && <Aviso>Cadastre a conta de onde sai o dinheiro no botão “Contas bancárias”.</Aviso>}
        <GradeDoFormulario>
          <CampoForm label="Conta que paga" required>
            <Selecao
              value={conta ? chaveDaContaQuePaga(conta) : ''}
              ordenar={false}
              opcoes={contas.map(uma => ({ id: chaveDaContaQuePaga(uma), nome: rotuloDaContaQuePaga(uma) }))}
              aoEscolher={setEscolhida}
            />
          </CampoForm>
          <CampoForm label="Data do pagamento" required>
            <CampoData value={dataPagamento} min={hoje()} onChange={setDataPagamento} />
          </CampoForm>
        </GradeDoFormulario>
        <div className="flex flex-wrap gap-2">
          <Botao variante="escritorio" onClick={() => setVendoContas(true)}>
            Contas bancárias
          </Botao>
          <Botao variante="escritorio" icone={<Download aria-hidden size={14} />} onClick={() => void baixarLista()}>
            Baixar a lista em planilha
          </Botao>
          {geradas.map(({ id, arquivo }) => (
            <Botao key={id} variante="escritorio" onClick={() => void baixarDeNovo(id)}>
              Baixar {arquivo} de novo
            </Botao>
          ))}
        </div>
        {problemas.map(({ nome, motivo }) => (
          <Aviso key={nome} gravidade="impede">{`${nome}: ${motivo}`}</Aviso>
        ))}
        <BlocoDaJanela titulo={`Entram na remessa: ${elegiveis.length} diária(s) · ${dinheiro(total)}`}>
          <Diarias itens={elegiveis} />
        </BlocoDaJanela>
        {itens.length > elegiveis.length && (
          <BlocoDaJanela titulo={`Ficam de fora: ${itens.length - elegiveis.length}`}>
            <Diarias itens={itens.filter(({ motivo }) => motivo)} />
          </BlocoDaJanela>
        )}
      </JanelaDeAcao>
      {vendoContas && (
        <JanelaDasContasQuePagam
          aoEscolher={salva => setEscolhida(salva ? chaveDaContaQuePaga(salva) : '')}
          aoFechar={() => setVendoContas(false)}
        />
      )}
    </>
  )
}

const Diarias = ({ itens }: { itens: readonly ElegibilidadeDePagamento[] }) => (
  <ul className="divide-y divide-slate-200">
    {itens.map(({ presenca, prestador, motivo }) => (
      <li key={presenca.id} className="flex gap-3 py-2">
        <div className="min-w-0 flex-1">
          <p className="font-medium text-slate-900">{presenca.prestadorNome}</p>
          <p className="text-xs text-slate-600">
            {motivo ||
              [presenca.funcao, pixTrocadoHaPouco(prestador) && 'trocou a chave há pouco'].filter(Boolean).join(' · ')}
          </p>
        </div>
        <span className="tabular-nums">{dinheiro(presenca.diariaCentavos)}</span>
      </li>
    ))}
  </ul>
)
