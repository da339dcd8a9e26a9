/*
 * Confirmation window for generating, closing or reopening a period in eSocial. The chosen action
 * picks the texts, and generating may also ask for S-1280 percentages, which must be valid before
 * the button is enabled. confirmar calls pedir, which sends the request and reduces the different
 * replies to one sentence plus a list of pendências. A clean success closes the window with a
 * toast; anything else stays on screen through resposta.
 */
import { useState } from 'react'
import { textosDoAmbiente } from '@/cadastro/esocial/ambiente'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { type PendenciaDoEvento, RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import type { Empresa } from '@/cadastro/tipos'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { naData } from '@/data/passado/passado'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { ListaDePendencias } from '../central/ListaDePendencias'
import { juntarPendencias } from '../central/pendencias'
import type { AmbienteDoEvento } from '../tipos'
import { PERCENTUAIS_DO_S1280, type PercentualDoS1280, percentuaisDevidos } from './montarPeriodicos'
import { mesDoPeriodo, nomeDoPeriodo } from './periodo'

/**
 * The keys double as the action names sent to the server and as the NomeDaAcaoDoPeriodo type, so
 * renaming one changes the request.
 */
const ACOES = {
  gerarMes: {
    botao: 'Gerar os rascunhos',
    titulo: 'Gerar os eventos de',
    texto:
      'Nascem os rascunhos das remunerações e dos pagamentos, tirados da folha fechada; o que mudou depois de aceito vira retificação. Nada vai ao governo sem aprovação.',
  },
  fecharMes: {
    botao: 'Fechar no eSocial',
    titulo: 'Fechar',
    texto:
      'O fechamento (S-1299) segue agora para o governo, que calcula as guias. Depois dele, só se muda o período reabrindo.',
  },
  reabrirMes: {
    botao: 'Reabrir no eSocial',
    titulo: 'Reabrir',
    texto:
      'A reabertura (S-1298) segue agora para o governo. O débito antigo continua valendo até o período ser fechado de novo.',
  },
}

export type NomeDaAcaoDoPeriodo = keyof typeof ACOES

interface Props {
  acao: NomeDaAcaoDoPeriodo
  empresa: Empresa
  ambiente: AmbienteDoEvento
  perApur: string
  aoFechar: () => void
}

export function AcaoDoPeriodo({ acao, empresa, ambiente, perApur, aoFechar }: Props) {
  const avisar = useToast()
  // Holds the raw text, not numbers, so a half-typed value such as "12," is not lost while the
  // person is typing.
  const [digitados, setDigitados] = useState<Partial<Record<PercentualDoS1280, string>>>({})
  const [enviando, setEnviando] = useState(false)
  // Stays undefined until there is something to show. feito separates a request that went through
  // with pendências from one that failed.
  const [resposta, setResposta] = useState<{ feito: boolean; frase: string; pendencias: PendenciaDoEvento[] }>()
  const { botao, titulo, texto } = ACOES[acao]
  // The company is taken as it stood on the period's reference day, so a later change in its
  // record does not alter which percentages an old period asks for.
  const devidos = acao === 'gerarMes' ? percentuaisDevidos(naData(empresa, diaDeReferencia(mesDoPeriodo(perApur)))) : []
  // "12,5" becomes 12.5 and "0" stays 0. Blank text becomes NaN on purpose, because Number('')
  // would be 0 and pass for a filled field.
  const percentuais = Object.fromEntries(
    devidos.map(campo => [campo, Number(digitados[campo]?.trim().replace(',', '.') || Number.NaN)]),
  )
  // NaN fails both comparisons, so a blank or unreadable field keeps the button disabled. With no
  // percentages due the list is empty and every returns true, which enables the button at once.
  const preenchido = Object.values(percentuais).every(valor => valor >= 0 && valor <= 100)
  // Generating creates drafts and sends nothing, so it does not get the production title and the
  // danger button even in that environment.
  const paraValer = ambiente === 'producao' && acao !== 'gerarMes'

  async function pedir() {
    const pedido = { acao, empresaId: empresa.id, competencia: perApur }
    // The defaults come before the reply in the spread, so a sentence or pendências returned by
    // the server replace them.
    if (acao !== 'gerarMes')
      return { frase: 'Pedido a caminho do governo.', pendencias: [], ...(await pedirAoEsocial(pedido)) }
    // The type import ties the reply to the server action without bringing its code into the
    // client bundle.
    const { remuneracoes, pagamentos, retificacoes, impedidos, pendencias } = await pedirAoEsocial<
      typeof import('./servidor/gerarMes.acao')
    >({ ...pedido, percentuais })
    // With 10 remunerations, 8 payments and 2 corrections this reads "10 S-1200 e 8 S-1210 em
    // rascunho (2 de retificação)."; the part in brackets is left out when there are no
    // corrections.
    const gerados =
      remuneracoes + pagamentos
        ? `${remuneracoes} S-1200 e ${pagamentos} S-1210 em rascunho${retificacoes ? ` (${retificacoes} de retificação)` : ''}.`
        : 'Nenhum S-1200 ou S-1210 novo.'
    return { frase: impedidos ? `${gerados} ${impedidos} evento(s) ficaram por gerar.` : gerados, pendencias }
  }

  async function confirmar() {
    setEnviando(true)
    try {
      const { frase, pendencias } = await pedir()
      // The work is done but needs attention, so the window stays open. With feito true the main
      // button gives way to a close button, and the request cannot be repeated from here. The
      // finally block still runs on this return.
      if (pendencias.length) return setResposta({ feito: true, frase, pendencias })
      avisar(frase, 'success')
      aoFechar()
    } catch (erro) {
      // A refusal carries its own message and pendências; other errors are translated into a
      // sentence and have no list.
      const [frase, pendencias] =
        erro instanceof RecusaDoEsocial ? [erro.message, erro.pendencias] : [mensagemDoErroDoEsocial(erro), []]
      // feito false keeps the main button in place, so the person can correct the cause and try
      // again.
      setResposta({ feito: false, frase, pendencias })
    } finally {
      setEnviando(false)
    }
  }

  return (
    <Janela
      open
      title={`${titulo} ${nomeDoPeriodo(perApur)}${paraValer ? ' — PRODUÇÃO' : ''}`}
      subtitulo={`${empresa.nome} — ${textosDoAmbiente[ambiente].texto}`}
      aoFechar={aoFechar}
      footer={resposta?.feito && <BotaoCancelar>Fechar</BotaoCancelar>}
      principal={
        !resposta?.feito && {
          rotulo: botao,
          fazendo: 'Um instante…',
          gravando: enviando,
          disabled: !preenchido,
          variante: paraValer ? 'perigo' : 'primario',
          aoClicar: confirmar,
        }
      }
    >
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        <p>{texto}</p>
        {devidos.map(campo => (
          <CampoForm key={campo} label={PERCENTUAIS_DO_S1280[campo]} hint="Vai no S-1280: de 0 a 100." required>
            <CampoTexto
              inputMode="decimal"
              value={digitados[campo] ?? ''}
              aoMudar={texto => setDigitados({ ...digitados, [campo]: texto })}
            />
          </CampoForm>
        ))}
        {resposta && (
          <>
            <Aviso gravidade={resposta.feito ? 'info' : 'impede'} papel="alert">
              {resposta.frase}
            </Aviso>
            <ListaDePendencias pendencias={juntarPendencias([], resposta.pendencias)} />
          </>
        )}
      </div>
    </Janela>
  )
}
