import { type ReactNode, useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { emConferencia } from '../pedidos/movimento'
import { preparaPedidos } from '../pedidos/quemPode'
import type { LinhaDoPedido } from '../pedidos/tipos'
import { acertoAplicado, valorNoCartao } from '../pedidos/valorDaLinha'
import { avisoSobre, avisosDaPessoa } from './avisosPorPessoa'
import { JanelaDoAjuste, type PropsDaJanela } from './janelas'

const Valor = ({ rotulo, apoio, children }: { rotulo: string; apoio?: string; children: ReactNode }) => (
  <div className="flex justify-between gap-4 py-2 last:font-semibold">
    <dt className="min-w-0">
      {rotulo}
      {apoio && <span className="block text-xs break-words text-slate-600">{apoio}</span>}
    </dt>
    <dd className="shrink-0 text-right tabular-nums">{children}</dd>
  </div>
)

function Valores({ linha }: { linha: LinhaDoPedido }) {
  const { dias, valorDiaCentavos, carregarCentavos, descontoCentavos, ajuste, acerto, direito } = linha
  return (
    <dl className="divide-y divide-slate-100 text-sm">
      <Valor rotulo="Calculado" apoio={`${dias} × ${formatarCentavos(valorDiaCentavos)}`}>
        {formatarCentavos(carregarCentavos)}
      </Valor>
      {descontoCentavos > 0 && (
        <Valor rotulo="Desconto na folha (não muda a carga)">{formatarCentavos(descontoCentavos)}</Valor>
      )}
      {ajuste && (
        <Valor rotulo="Ajuste à mão" apoio={`${ajuste.porNome}: ${ajuste.justificativa}`}>
          {formatarCentavos(ajuste.deCentavos)} → {formatarCentavos(ajuste.paraCentavos)}
        </Valor>
      )}
      {direito?.liberacao && (
        <Valor rotulo="Liberado acima do direito" apoio={`${direito.liberacao.porNome}: ${direito.liberacao.motivo}`}>
          {formatarCentavos(direito.liberacao.totalCentavos)}
        </Valor>
      )}
      {acerto && <Valor rotulo="Acerto da conta corrente">{comSinal(acertoAplicado(linha).centavos)}</Valor>}
      <Valor rotulo="Vai para o cartão">{formatarCentavos(valorNoCartao(linha))}</Valor>
    </dl>
  )
}

function PorQue({ linha, semAbatimento }: { linha: LinhaDoPedido; semAbatimento?: string }) {
  const { convencao, recuo, porQueRecuo, explicacao, porQue, descontosDoMes, acerto } = linha
  const entrou = acertoAplicado(linha).centavos
  const descontados = descontosDoMes.map(({ n, rotulo }) => `${n} ${rotulo}`).join(', ')
  const resto = ` Entrou ${formatarCentavos(entrou)} — não coube inteiro na carga deste mês; o resto volta para o saldo da conta corrente.`
  const regra = [convencao, recuo && porQueRecuo].filter(Boolean).join(' — ')
  const frases = [
    !porQue.includes(explicacao) && explicacao,
    ...porQue,
    descontados && `Descontado do mês: ${descontados}.`,
    acerto && acerto.porQue + (entrou === acerto.centavos ? '' : resto),
    semAbatimento && !acerto?.mesCorrente && `Sem abatimento adiantado: ${semAbatimento}.`,
  ]
  return (
    <ul className="list-disc space-y-1 pl-5 text-sm text-slate-700">
      {regra && <li className={juntarClasses(recuo && 'text-amber-800')}>{regra}</li>}
      {[...new Set(frases)].map(frase => frase && <li key={frase}>{frase}</li>)}
    </ul>
  )
}

export function PainelDaPessoa({ tela, linha, aoFechar }: PropsDaJanela & { linha: LinhaDoPedido }) {
  const { nome, cargo, postoId, postoNome, matricula, cartao } = linha
  const [ajustando, setAjustando] = useState(false)
  const posto = useDoc('postos', postoId).data
  const cliente = useDoc('clientes', posto?.clienteId).data
  const avisos = avisosDaPessoa(tela.avisos, nome)
  const quemE = [cargo, postoNome, cliente?.nome, matricula && `matrícula ${matricula}`, cartao && `cartão ${cartao}`]
  const ajusta = emConferencia(tela.pedido) && preparaPedidos(tela.ator)
  if (ajustando) return <JanelaDoAjuste tela={tela} linha={linha} aoFechar={aoFechar} />
  return (
    <Gaveta
      aberto
      aoFechar={aoFechar}
      titulo={nome}
      subtitulo={quemE.filter(Boolean).join(' · ')}
      rodape={ajusta && <Botao onClick={() => setAjustando(true)}>Ajustar</Botao>}
    >
      <div className="flex flex-col gap-4">
        <Valores linha={linha} />
        <BlocoDaJanela titulo="Por que este valor">
          <PorQue linha={linha} semAbatimento={tela.semAbatimento?.[linha.funcionarioId]} />
        </BlocoDaJanela>
        {avisos.length > 0 && (
          <BlocoDaJanela titulo="Avisos sobre esta pessoa">
            {avisos.map(aviso => (
              <Aviso key={aviso.chave} className="mb-2">
                {avisoSobre(aviso, nome)}
              </Aviso>
            ))}
          </BlocoDaJanela>
        )}
      </div>
    </Gaveta>
  )
}
