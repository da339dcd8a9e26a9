/*
 * Draws the environment selector and the buttons that prepare, send, consult and close one month
 * of a company. The events, the preview and the running action all come from the hook result
 * received as `mes`, and each request goes back through its `executarAcaoDaReinf`. Harmless
 * requests are made on the click; the others first become a `PedidoDeConfirmacao` in local state,
 * which the window at the bottom shows. The rights of the signed-in user and the current
 * environment decide what is disabled.
 */
import { useState } from 'react'
import { type AmbienteDoEsocial, textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import type { Empresa } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { JanelaDeConfirmacao, type PedidoDeConfirmacao } from '../../confirmacao/JanelaDeConfirmacao'
import { type ConferenciaDaReinf, estaVivo, SEM_EXCLUSAO } from '../conferencia'
import { AVISO_DO_ENVIO_A_RECEITA, cuidaDaReinf, declaraAReceita, ligaOEnvioAReceita } from '../direitos'
import type { useMesDaReinf } from './useMesDaReinf'

/**
 * The sentence for the current environment stays under the buttons, and the same text explains the
 * consequences in the confirmations. `Record` makes a new environment fail to type-check until it
 * gets a sentence.
 */
const O_QUE_E: Record<AmbienteDoEsocial, string> = {
  desligado: 'Desligada: nada é preparado nem enviado.',
  falso: 'No ensaio nada sai do sistema: os recibos e os totais não valem na Receita.',
  restrita: 'Vai à produção restrita da Receita, com o certificado da empresa, sem valor fiscal.',
  producao: 'Vai à EFD-Reinf de PRODUÇÃO — a de verdade: o que for aceito vale para a fiscalização.',
}

interface Props {
  empresa: Empresa
  perApur: Mes
  mes: ReturnType<typeof useMesDaReinf>
  conferencia: ConferenciaDaReinf
}

export function AcoesDoMes({ empresa, perApur, mes, conferencia }: Props) {
  const { ator } = useAuth()
  const [aConfirmar, setAConfirmar] = useState<PedidoDeConfirmacao | null>(null)
  const { ambiente, eventos, previa, ocupado, executarAcaoDaReinf } = mes
  // The hooks must stay above this return so that their order is the same on every render. Below
  // it the rights functions can count on a non-null `ator`.
  if (!ator) return null
  const producao = ambiente === 'producao'
  // Three locks, each one wider than the last: `semAcao` is an action in progress or a missing
  // right, `travado` adds the switched-off environment, and `naoEnvia` adds production without the
  // right to declare. The selector uses `semAcao` and not `travado`, otherwise a company in
  // "desligado" could not be switched on again from here.
  const semAcao = !!ocupado || !cuidaDaReinf(ator)
  const travado = semAcao || ambiente === 'desligado'
  const naoEnvia = travado || (producao && !declaraAReceita(ator))
  const ha = (situacao: string) => eventos.some(evento => evento.situacao === situacao)
  // Either sign of a closing is enough: one reported by the preview or an R-2099 event that
  // `estaVivo` accepts. It disables "Fechar o mês" and takes the highlight away from "Preparar o
  // mês".
  const fechando =
    !!previa?.doCnpj.fechamentoDeOutro || eventos.some(evento => evento.tipo === 'R-2099' && estaVivo(evento))
  // Returns a click handler. The action name serves both as the key shown in `ocupado` and as the
  // `acao` of the request.
  const doMes = (acao: 'preparar' | 'enviar' | 'consultar') => () => executarAcaoDaReinf(acao, { acao, perApur })
  // Highlights the next step. With one event in "na_fila" and another in "enviado", only "Enviar"
  // is primary; once nothing is queued, "Consultar" takes its place.
  const variante = (daVez: boolean) => (daVez ? 'primario' : 'secundario')

  function confirmar(
    rotuloDoBotao: string,
    frases: (string | false)[],
    aoConfirmar: () => Promise<void>,
    perigosa = producao,
  ) {
    // Drops the `false` entries, so callers can write a condition followed by `&&` and a sentence
    // without leaving blank paragraphs.
    const texto = frases.filter(Boolean).join('\n\n')
    setAConfirmar({ titulo: `${rotuloDoBotao} — ${empresa.nome}`, rotuloDoBotao, texto, aoConfirmar, perigosa })
  }

  function configurar(novo: AmbienteDoEsocial) {
    const mudar = () => executarAcaoDaReinf('configurar', { acao: 'configurar', ambiente: novo })
    if (novo === ambiente) return
    // Leaving production is confirmed as well as entering it: "producao" to "falso" asks, while
    // "falso" to "restrita" is requested at once.
    if (producao || novo === 'producao') confirmar('Mudar o ambiente', [O_QUE_E[novo]], mudar, true)
    else mudar()
  }

  // Takers with no pair computed from the notes and whose situation is not "confere". Their names
  // go into the closing text because their credit would be closed along with the month.
  const semNota = conferencia.linhas.filter(({ sistema, situacao }) => !sistema && situacao !== 'confere')
  // Closing asks in whatever environment is active, unlike sending, which asks only in production.
  // `confirmado: true` is built only inside the callback handed to the confirmation, so no direct
  // click produces it.
  const fechar = () =>
    confirmar(
      'Fechar o mês',
      [
        `O fechamento (R-2099) encerra ${mesBr(perApur)} e leva o crédito à DCTFWeb. Reabrir, só com o contador: este sistema não o faz.`,
        !!previa?.pendencias.length && `${previa.pendencias.length} fatura(s) com pendência ficam de fora do crédito.`,
        semNota.length > 0 &&
          `Com ele vai também o crédito de ${semNota.map(({ tomadorNome }) => tomadorNome).join(', ')}, que já não tem nota no mês. ${SEM_EXCLUSAO}`,
        'Ele declara só serviços prestados: se a empresa tem serviços tomados com retenção ou CPRB no mês, deixe o fechamento com o contador.',
        O_QUE_E[ambiente],
      ],
      () => executarAcaoDaReinf('fechar', { acao: 'fechar', perApur, confirmado: true }),
    )

  return (
    <div className="flex flex-col gap-2">
      <div data-sem-aviso className="flex flex-wrap items-end justify-between gap-3">
        <CampoForm label="Ambiente" className="w-52">
          <Selecao
            value={ambiente}
            ordenar={false}
            disabled={semAcao || (producao && !ligaOEnvioAReceita(ator))}
            aoEscolher={valor => configurar(valor as AmbienteDoEsocial)}
          >
            <option value="desligado">Desligada</option>
            {Object.entries(textosDoAmbiente).map(([valor, { texto }]) => (
              <option key={valor} value={valor} disabled={valor === 'producao' && !ligaOEnvioAReceita(ator)}>
                {texto}
              </option>
            ))}
          </Selecao>
        </CampoForm>
        <div className="flex flex-wrap gap-2">
          <Botao
            variante={variante(!ha('na_fila') && !ha('enviado') && !fechando)}
            disabled={travado}
            onClick={doMes('preparar')}
          >
            Preparar o mês
          </Botao>
          <Botao
            variante={variante(ha('na_fila'))}
            disabled={naoEnvia}
            onClick={producao ? () => confirmar('Enviar', [O_QUE_E.producao], doMes('enviar')) : doMes('enviar')}
          >
            Enviar
          </Botao>
          <Botao variante={variante(!ha('na_fila') && ha('enviado'))} disabled={travado} onClick={doMes('consultar')}>
            Consultar
          </Botao>
          <Botao variante="secundario" disabled={naoEnvia || fechando} onClick={fechar}>
            Fechar o mês
          </Botao>
        </div>
      </div>
      <p className="text-xs text-slate-600">
        {O_QUE_E[ambiente]} {AVISO_DO_ENVIO_A_RECEITA}
      </p>
      <JanelaDeConfirmacao pedido={aConfirmar} aoFechar={() => setAConfirmar(null)} />
    </div>
  )
}
