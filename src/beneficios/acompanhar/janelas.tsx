import { type ReactNode, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { FormaDePagamento } from '../operadoras/fornecedoras'
import { MINIMO_DO_MOTIVO } from '../pedidos/estados'
import { FORMAS_DE_PAGAMENTO, prazoDaOperadora } from '../pedidos/prazos'
import type { LinhaDoPedido } from '../pedidos/tipos'
import { diasComprados, valorComprado } from '../pedidos/valorDaLinha'
import type { Movimento, PedidoNaTela } from './usePedidoNaTela'

export interface PropsDaJanela {
  tela: PedidoNaTela
  aoFechar: () => void
}

type PropsDoMovimento = PropsDaJanela & { titulo: string; movimento: Movimento; children: ReactNode }

/** Recusado, o movimento deixa a janela aberta com o que se digitou. */
const JanelaDoMovimento = ({ tela, aoFechar, titulo, movimento, children }: PropsDoMovimento) => (
  <Janela
    open
    title={titulo}
    onClose={aoFechar}
    footer={
      <>
        <BotaoCancelar />
        <Botao disabled={tela.ocupado} onClick={() => void tela.mover(movimento).then(feito => feito && aoFechar())}>
          Gravar
        </Botao>
      </>
    }
  >
    <div className="flex flex-col gap-3">{children}</div>
  </Janela>
)

const CampoDaForma = (campo: { valor: FormaDePagamento; mudar: (forma: FormaDePagamento) => void; dica?: string }) => (
  <CampoForm label="Forma de pagamento" hint={campo.dica}>
    <Selecao value={campo.valor} aoEscolher={valor => campo.mudar(valor)} opcoes={FORMAS_DE_PAGAMENTO} />
  </CampoForm>
)

export function JanelaDaForma(props: PropsDaJanela) {
  const { beneficio, operadora, formaPagamento } = props.tela.pedido
  const [forma, setForma] = useState(formaPagamento)
  return (
    <JanelaDoMovimento {...props} titulo="Como pagar à operadora" movimento={{ acao: 'editar-rascunho', forma }}>
      <CampoDaForma valor={forma} mudar={setForma} dica={prazoDaOperadora(beneficio, operadora, forma).texto} />
    </JanelaDoMovimento>
  )
}

export function JanelaDoEnvio(props: PropsDaJanela) {
  const { pedido } = props.tela
  const [numeroOperadora, setNumero] = useState(pedido.envio?.numeroOperadora ?? '')
  const [formaPagamento, setForma] = useState(pedido.formaPagamento)
  const [vencimento, setVencimento] = useState(pedido.datas?.pagarAte ?? '')
  return (
    <JanelaDoMovimento
      {...props}
      titulo="Marcar como enviado"
      movimento={{ acao: 'marcar-enviado', numeroOperadora, formaPagamento, vencimento }}
    >
      <CampoForm label="Número do pedido na operadora" required>
        <CampoTexto maxLength={80} value={numeroOperadora} aoMudar={setNumero} />
      </CampoForm>
      <CampoDaForma valor={formaPagamento} mudar={setForma} />
      <CampoForm label="Vencimento" required hint="Passa a ser o da conta a pagar.">
        <CampoData value={vencimento} onChange={setVencimento} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}

export function JanelaDoCredito(props: PropsDaJanela) {
  const [dia, setDia] = useState(hoje)
  return (
    <JanelaDoMovimento {...props} titulo="Marcar como creditado" movimento={{ acao: 'marcar-creditado', dia }}>
      <CampoForm label="Dia em que o crédito caiu" required>
        <CampoData value={dia} onChange={setDia} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}

export function JanelaDoAjuste({ linha, ...props }: PropsDaJanela & { linha: LinhaDoPedido }) {
  const { funcionarioId, nome, dias, carregarCentavos } = linha
  const [paraDias, setDias] = useState(String(diasComprados(linha)))
  const [paraCentavos, setCentavos] = useState(valorComprado(linha))
  const [justificativa, setJustificativa] = useState('')
  const emDias = props.tela.pedido.beneficio === 'VT'
  const para = emDias ? { paraDias: /^\d+$/.test(paraDias.trim()) ? Number(paraDias) : null } : { paraCentavos }
  const dica = `Calculado: ${emDias ? dias : formatarCentavos(carregarCentavos)}. Voltar a ele desfaz o ajuste.`
  return (
    <JanelaDoMovimento
      {...props}
      titulo={`Ajustar ${nome}`}
      movimento={{ acao: 'ajustar', funcionarioId, justificativa, ...para }}
    >
      <CampoForm label={emDias ? 'Dias a carregar' : 'Valor a carregar'} hint={dica}>
        {emDias ? (
          <CampoTexto inputMode="numeric" value={paraDias} aoMudar={setDias} />
        ) : (
          <CampoDinheiro valueCents={paraCentavos} onChangeCents={setCentavos} />
        )}
      </CampoForm>
      <CampoForm label="Justificativa" required hint={`Pelo menos ${MINIMO_DO_MOTIVO} letras: quem aprova lê.`}>
        <CaixaDeTexto maxLength={300} value={justificativa} aoMudar={setJustificativa} />
      </CampoForm>
    </JanelaDoMovimento>
  )
}
