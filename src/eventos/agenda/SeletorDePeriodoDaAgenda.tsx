/*
 * Lets the user pick the agenda's period, by a shortcut of so many days or by typed dates, and
 * shows the current choice on the button. It keeps no period of its own: the value comes in, is
 * normalised, and each change goes back through aoMudar.
 */
import { X } from 'lucide-react'
import type { Dia } from '@/data/calendario/dias'
import { useOQueFaltaNaTela } from '@/data/leituras/lerDeNovo'
import { AtalhosDoPeriodo, BotaoDoPeriodo, DatasDoPeriodo } from '@/data/ui/listas/PeriodoRapido'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import {
  ATALHOS_DE_DIAS_DOS_EVENTOS,
  atalhoDoPeriodoDosEventos,
  normalizarPeriodoDosEventos,
  type PeriodoDosEventos,
  periodoDeUltimosDias,
  rotuloDoPeriodoDosEventos,
} from '../noite/periodo'

/**
 * The id is the number of days itself, so the pressed shortcut goes straight into
 * periodoDeUltimosDias.
 */
const ATALHOS = ATALHOS_DE_DIAS_DOS_EVENTOS.map(dias => ({ id: dias, nome: `${dias} dias` }))

interface Props {
  valor: PeriodoDosEventos
  aoMudar: (periodo: PeriodoDosEventos) => void
  hoje: Dia
  /** Sem a segunda data, mostra também o que ainda vem. */
  futuroAberto?: boolean
  rotulo?: string
  carregando?: boolean
  total?: number
  unidade?: readonly [string, string]
}

export function SeletorDePeriodoDaAgenda({
  valor,
  aoMudar,
  hoje,
  futuroAberto = false,
  rotulo,
  carregando,
  total,
  unidade = ['item', 'itens'],
}: Props) {
  // Normalised once, so the label, the pressed shortcut and the date fields all describe the same
  // period.
  const periodo = normalizarPeriodoDosEventos(valor)
  const descricao = rotuloDoPeriodoDosEventos(periodo)
  const falhou = useOQueFaltaNaTela() === 'falhou'
  // Left out when a read failed, since the count could be short. Only 1 takes the singular: 0
  // gives "0 itens".
  const quantos = total !== undefined && !falhou && ` · ${total} ${total === 1 ? unidade[0] : unidade[1]}`
  return (
    <BotaoDoPeriodo
      rotulo={rotulo}
      escolhido={descricao.charAt(0).toUpperCase() + descricao.slice(1)}
      frase={
        <>
          Mostrando {descricao}
          {carregando ? ' · carregando…' : quantos}
        </>
      }
    >
      {fechar => (
        <>
          <AtalhosDoPeriodo
            opcoes={ATALHOS}
            apertados={[atalhoDoPeriodoDosEventos(periodo, hoje, futuroAberto)]}
            aoMudar={dias => {
              // A shortcut is a complete choice, so the panel closes after it; the date fields
              // leave it open for the other date.
              aoMudar(periodoDeUltimosDias(hoje, dias, futuroAberto))
              fechar()
            }}
          />
          <DatasDoPeriodo
            valor={periodo}
            aoMudar={aoMudar}
            rotuloDoFim={futuroAberto && !periodo.ate ? 'Até (em diante)' : undefined}
          />
          {futuroAberto && periodo.ate && (
            <BotaoIcone
              title="Tirar o limite: mostrar daqui em diante"
              onClick={() => aoMudar({ ...periodo, ate: '' })}
            >
              <X aria-hidden size={16} />
            </BotaoIcone>
          )}
        </>
      )}
    </BotaoDoPeriodo>
  )
}
