import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/contrato'
import { fichaComoEsta } from '@/cadastro/ficha/fichaComoEsta'
import type { TrechoDoTransporte, ValeTransporteDaFicha as Vale } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { BotaoAdicionar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { cartoesDosTrechos } from '../cartoesDaRota'
import { cobrancasDaRota, custoDiaDaRota, somaDasCobrancas } from '../cobrancas'
import { integracoesDaPessoa } from '../integracoes'
import type { RotaNaOrdem } from '../rotaTransporte'
import { normalizarValeTransporte, registrosDe, valorDoTrecho } from '../valeTransporte'
import { CartoesDaRota } from './CartoesDaRota'
import { LinhaDoTrecho } from './LinhaDoTrecho'
import { aplicarRota, aprovarProposta, type OndeVai } from './rotaDoVale'
import { TrabalhoRemotoDaFicha } from './TrabalhoRemotoDaFicha'
import { TracarRota } from './TracarRota'

const trechoNovo = (): TrechoDoTransporte => ({
  id: `vt-${Date.now().toString(36)}`,
  descricao: '',
  modo: 'onibus',
  tarifaId: null,
  tarifaCentavos: 0,
  viagensDia: 2,
})

function useVale(ficha: FichaAberta) {
  const notify = useToast()
  const { profile } = useAuth()
  const baseLegal = useFonteDaBase()
  const { vale, mudarVale, parametros } = ficha
  const tabela = registrosDe(parametros.tarifasVT)
  const integracoes = integracoesDaPessoa(parametros.integracoesVT ?? [], fichaComoEsta(ficha), hoje(), baseLegal)
  const trechos = registrosDe(vale.trechos)
  const mudar = (parte: Vale) => mudarVale(normalizarValeTransporte({ ...vale, ...parte }))
  const quemMudou = (novos: readonly TrechoDoTransporte[]) => ({
    em: agoraEmISO(),
    porNome: profile?.nome ?? '',
    valorDiaCentavos: custoDiaDaRota(novos, tabela, integracoes),
  })
  return {
    tabela,
    integracoes,
    trechos,
    mudar,
    mudarTrecho: (trecho: TrechoDoTransporte, parte: Partial<TrechoDoTransporte>) =>
      mudar({ trechos: trechos.map(outro => (outro === trecho ? { ...trecho, ...parte } : outro)) }),
    aplicar(opcao: RotaNaOrdem, destino: OndeVai) {
      mudar(aplicarRota(vale, opcao, destino, quemMudou(opcao.trechos)))
      notify(
        opcao.semTarifa
          ? `Rota aplicada — ${opcao.semTarifa} trecho(s) sem tarifa na tabela do DP: preencha o valor abaixo.`
          : 'Rota aplicada com as tarifas da tabela do DP.',
      )
    },
    aprovar() {
      mudar(aprovarProposta(vale, quemMudou(vale.rotaProposta?.trechos ?? [])))
      notify('Rota nova aprovada — confira as tarifas e salve a ficha.')
    },
  }
}

function RotaAtual({ vale, custoDia }: { vale: Vale; custoDia: number }) {
  const { rotaResumo, rotaOrigem, rotaDestino, rotaCalculadaEm, rotaDesatualizada } = vale
  if (!rotaResumo && !custoDia) return null
  return (
    <div className="rounded-lg bg-slate-50 px-3 py-2.5 text-sm">
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <p className="font-medium text-slate-900">{rotaResumo || 'Composição montada à mão'}</p>
        <p className="font-medium text-slate-900 tabular-nums">{formatarCentavos(custoDia)} por dia</p>
      </div>
      {rotaResumo && (
        <p className="text-slate-600">
          {[rotaOrigem, rotaDestino].filter(Boolean).join(' → ')}
          {rotaCalculadaEm && ` · traçada em ${dataHoraBr(rotaCalculadaEm)}`}
        </p>
      )}
      {rotaDesatualizada && (
        <p className="text-amber-800">O endereço mudou depois que esta rota foi traçada. Trace de novo.</p>
      )}
    </div>
  )
}

function Historico({ historico = [] }: Vale) {
  if (!historico.length) return null
  return (
    <SubsecaoDoFormulario titulo="Mudanças na rota">
      <ul className="flex flex-col gap-1.5 text-sm text-slate-700">
        {historico.map(({ em, porNome, valorDiaCentavos, resumo }) => (
          <li key={`${em} ${resumo}`}>
            <span className="tabular-nums">
              {dataHoraBr(em)} · {formatarCentavos(valorDiaCentavos)} por dia
            </span>{' '}
            — {resumo}
            {porNome && ` (${porNome})`}
          </li>
        ))}
      </ul>
    </SubsecaoDoFormulario>
  )
}

function Rota({ ficha }: PropsDaAba) {
  const { vale } = ficha
  const { tabela, integracoes, trechos, mudar, mudarTrecho, aplicar, aprovar } = useVale(ficha)
  const { cobrancas, avisos } = cobrancasDaRota(trechos, tabela, integracoes)
  const cartoes = cartoesDosTrechos({ trechos, tabela, integracoes })
  const custoDia = somaDasCobrancas(cobrancas)
  const cheio = trechos.reduce((soma, trecho) => soma + valorDoTrecho(trecho, tabela) * trecho.viagensDia, 0)
  const sistemas = [...new Set(cobrancas.flatMap(({ sistema }) => sistema ?? []))]
  // Não poder usar uma integração só interessa a quem a usaria nesta rota.
  const negadas = integracoes.negadas.filter(({ id }) => {
    const tarifas = ficha.parametros.integracoesVT?.find(integracao => integracao?.id === id)?.tarifaIds ?? []
    return trechos.filter(({ tarifaId }) => tarifaId && tarifas.includes(tarifaId)).length > 1
  })
  const { rotaProposta } = vale
  return (
    <SecaoDoFormulario
      id="vale-transporte"
      titulo="Vale-transporte"
      descricao="O trajeto de casa ao posto: cada trecho com a sua tarifa e o cartão em que se paga."
    >
      {rotaProposta && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={aprovar}>
              Aprovar
            </Botao>
          }
        >
          Rota nova proposta{rotaProposta.motivo === 'endereco-mudou' && ' porque o endereço mudou'}:{' '}
          <b>{rotaProposta.resumo}</b>
        </Aviso>
      )}
      <RotaAtual vale={vale} custoDia={custoDia} />
      <TracarRota ficha={ficha} tabela={tabela} integracoes={integracoes} aoAplicar={aplicar} />
      {trechos.map((trecho, i) => (
        <LinhaDoTrecho
          key={trecho.id}
          trecho={trecho}
          numero={i + 1}
          tabela={tabela}
          cartao={cartoes.get(trecho.id)}
          mudar={parte => mudarTrecho(trecho, parte)}
          remover={() => mudar({ trechos: trechos.filter(outro => outro !== trecho) })}
        />
      ))}
      <BotaoAdicionar onClick={() => mudar({ trechos: [...trechos, trechoNovo()] })}>Trecho</BotaoAdicionar>
      {custoDia < cheio && (
        <p className="text-sm text-slate-600 tabular-nums">
          Com a integração, {formatarCentavos(custoDia)} por dia em vez de {formatarCentavos(cheio)}.
        </p>
      )}
      {[...negadas.map(({ nome, frase }) => `${nome}: ${frase}`), ...integracoes.avisos, ...avisos].map(aviso => (
        <p key={aviso} className="text-xs text-slate-600">
          {aviso}
        </p>
      ))}
      {sistemas.length > 0 && (
        <SubsecaoDoFormulario titulo="Cartões desta rota">
          <CartoesDaRota
            sistemas={sistemas}
            cartoes={registrosDe(vale.cartoes)}
            hoje={hoje()}
            pedeCadastro={registrosDe(ficha.parametros.integracoesVT).some(
              ({ exigeCadastro, programa }) => exigeCadastro && !programa,
            )}
            onChange={novos => mudar({ cartoes: novos })}
          />
        </SubsecaoDoFormulario>
      )}
      <Historico {...vale} />
    </SecaoDoFormulario>
  )
}

export const ValeTransporteDaFicha = ({ ficha }: PropsDaAba) => (
  <>
    {ficha.form.usaVT && (
      <SecaoDaPagina>
        <fieldset disabled={!ficha.pode.editar}>
          <Rota ficha={ficha} />
        </fieldset>
      </SecaoDaPagina>
    )}
    <TrabalhoRemotoDaFicha ficha={ficha} />
  </>
)
