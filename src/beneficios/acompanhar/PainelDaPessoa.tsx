/*
 * Opens a drawer that explains one person's value in an order: how the amount was formed, why, and
 * which warnings concern them. linhasDoValor gives the rows of the sum and PorQue the reasons,
 * both from the same LinhaDoPedido. PainelDaPessoa adds the posto, the client and the warnings,
 * and gives way to the adjustment window when the user chooses to adjust.
 */
import { useState } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { Botao } from '@/data/ui/pagina/Botao'
import { type LinhaDeValor, Valores } from '@/data/ui/pagina/Valores'
import { emConferencia } from '../pedidos/movimento'
import { preparaPedidos } from '../pedidos/quemPode'
import type { LinhaDoPedido } from '../pedidos/tipos'
import { acertoAplicado, valemTodosOMesmo, valorNoCartao } from '../pedidos/valorDaLinha'
import { avisoSobre, avisosDaPessoa } from './avisosPorPessoa'
import { JanelaDoAjuste, type PropsDaJanela } from './janelas'

function linhasDoValor(linha: LinhaDoPedido): LinhaDeValor[] {
  const { dias, valorDiaCentavos, carregarCentavos, descontoCentavos, ajuste, acerto, direito } = linha
  const liberacao = direito?.liberacao
  // The key is needed because these elements end up inside the arrays of the rows.
  const comApoio = (rotulo: string, apoio: string) => (
    <ComApoio key={rotulo} apoio={[apoio]}>
      {rotulo}
    </ComApoio>
  )
  // Optional rows carry a falsy label or value when they do not apply. The multiplication appears
  // just when all days are worth the same, as in 15 × R$ 30,00 = R$ 450,00; with mixed values it
  // would not give the total beside it. The acerto row shows the part that was applied, not the
  // one requested, so that it agrees with the final value.
  return [
    [
      comApoio('Calculado', valemTodosOMesmo(linha) ? `${dias} × ${formatarCentavos(valorDiaCentavos)}` : ''),
      formatarCentavos(carregarCentavos),
    ],
    ['Desconto na folha (não muda a carga)', descontoCentavos > 0 && formatarCentavos(descontoCentavos)],
    [
      ajuste && comApoio('Ajuste à mão', `${ajuste.porNome}: ${ajuste.justificativa}`),
      ajuste && `${formatarCentavos(ajuste.deCentavos)} → ${formatarCentavos(ajuste.paraCentavos)}`,
    ],
    [
      liberacao && comApoio('Liberado acima do direito', `${liberacao.porNome}: ${liberacao.motivo}`),
      liberacao && formatarCentavos(liberacao.totalCentavos),
    ],
    ['Acerto da conta corrente', acerto && comSinal(acertoAplicado(linha).centavos)],
    ['Vai para o cartão', formatarCentavos(valorNoCartao(linha)), true],
  ]
}

function PorQue({ linha, semAbatimento }: { linha: LinhaDoPedido; semAbatimento?: string }) {
  const { convencao, recuo, porQueRecuo, explicacao, porQue, descontosDoMes, acerto } = linha
  // The part of the acerto that was really applied. If it was −R$ 100,00 and −R$ 60,00 went in,
  // the two differ and the sentence in resto is added; when they are equal it is left out.
  const entrou = acertoAplicado(linha).centavos
  // Joins count and label, as in '2 faltas, 1 folga'. An empty list gives an empty text, and its
  // sentence is then dropped.
  const descontados = descontosDoMes.map(({ n, rotulo }) => `${n} ${rotulo}`).join(', ')
  const resto = ` Entrou ${formatarCentavos(entrou)} — não coube inteiro na carga deste mês; o resto volta para o saldo da conta corrente.`
  const regra = [convencao, recuo && porQueRecuo].filter(Boolean).join(' — ')
  // The general explanation is left out when porQue already has it. The reason for no early
  // deduction is not given when the acerto is of the current month. Falsy items are skipped on
  // rendering, and the Set removes repeated sentences, which would also repeat the key.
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
  // Depends on the posto read above, so the client's name arrives in a second step and the
  // subtitle does without it until then.
  const cliente = useDoc('clientes', posto?.clienteId).data
  // The match is made by the person's name, as avisoSobre also does below, and not by
  // funcionarioId.
  const avisos = avisosDaPessoa(tela.avisos, nome)
  const quemE = [cargo, postoNome, cliente?.nome, matricula && `matrícula ${matricula}`, cartao && `cartão ${cartao}`]
  // Adjusting needs both an order still under conference and a user who may prepare orders;
  // otherwise the drawer is for reading.
  const ajusta = emConferencia(tela.pedido) && preparaPedidos(tela.ator)
  // Must stay below the hooks. The adjustment takes the drawer's place and receives the same
  // aoFechar, so closing it closes the whole panel instead of coming back to this one.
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
        <Valores linhas={linhasDoValor(linha)} />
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
