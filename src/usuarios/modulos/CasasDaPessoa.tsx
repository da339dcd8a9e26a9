/*
 * Lets a form choose the event houses a person answers for and switch the late check-out alarm on
 * or off. The component stores neither: casas and alertas come in as props, and changes leave
 * through aoMudar and aoMudarAlertas. What the person has not chosen falls back to the group: an
 * empty casas list to its houses, a missing alertas to its flag.
 */
import { useMemo } from 'react'
import { alternar } from '@/data/empresa/alternar'
import { useCollection } from '@/data/leituras/ganchos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Grupo } from '@/sessao/tipos'
import { BotaoDeLigar } from './BotaoDeLigar'
import { coresDasCaixas } from './cores'
import { Fichas } from './Fichas'

interface Casa {
  id: string
  nome?: string
  status?: string
}

interface Props {
  /**
   * Empty does not mean no houses: the texts below then speak of the group's houses, or of all of
   * them if the group has none.
   */
  casas: readonly string[]
  aoMudar: (casas: string[]) => void
  /** Ausente: o do grupo. */
  alertas?: boolean
  aoMudarAlertas: (alertas: boolean) => void
  grupo?: Pick<Grupo, 'nome' | 'permissoes'> | null
}

/**
 * The count is the one in effect: the person's own houses or, with none marked, the group's. With
 * 0 own and 3 from the group it gets 3 and says "destas casas". The off state is tested first,
 * because the number of houses doesn't matter then.
 */
function ajudaDoAlarme(alertas: boolean, casas: number): string {
  if (!alertas) return 'Ligue só para quem tem de correr atrás do check-out. O dono costuma ficar desligado.'
  if (casas === 0) return 'Alarme de TODAS as casas — marque casas acima para receber só as dela.'
  return `Alarme de tela cheia no celular quando um evento ${casas === 1 ? 'desta casa' : 'destas casas'} passar da hora com gente sem check-out.`
}

/** Por quais casas de evento a pessoa responde, e se o telefone dela toca quando algo passa da hora. */
export function CasasDaPessoa({ casas, aoMudar, alertas, aoMudarAlertas, grupo }: Props) {
  const { casasPermitidas: doGrupo = [], recebeAlertasEventos = false } = grupo?.permissoes ?? {}
  // Needs ?? and not ||: a false chosen for the person must win over a true from the group. If
  // alertas is absent and the group has it on, the first click sends false.
  const recebe = alertas ?? recebeAlertasEventos
  const { data } = useCollection<Casa>('eventos_locais')
  // Only the exact status 'Inativo' drops a house, so one without a status stays. A missing or
  // empty name shows as 'casa'.
  const ativas = useMemo(
    () => data.filter(({ status }) => status !== 'Inativo').map(({ id, nome }) => ({ id, nome: nome || 'casa' })),
    [data],
  )
  // Without an active house the whole section goes, the alarm switch included. The return stands
  // after the hooks, which React needs called in the same order on each render.
  if (!ativas.length) return null
  return (
    <section className={`flex flex-col gap-3 rounded-lg border p-3 ${coresDasCaixas.fuchsia.caixa}`}>
      <div>
        <h5 className="font-medium text-slate-900">Casas sob responsabilidade desta pessoa</h5>
        <p className="text-xs leading-4 text-slate-600">
          {casas.length
            ? `Vê e responde por ${casas.length} casa(s). Os eventos das outras não chegam nem ao aparelho dela.`
            : doGrupo.length
              ? `Nada marcado = ${doGrupo.length} casa(s), as do grupo ${grupo!.nome}. As que marcar aqui tomam o lugar delas.`
              : 'Nada marcado = TODAS as casas. É o coordenador geral — vê tudo e recebe os alertas de todas. Marque para restringir.'}
        </p>
      </div>
      <Fichas rotulo="Casas" opcoes={ativas} escolhidos={casas} aoAlternar={id => aoMudar(alternar(casas, id))} />
      {casas.length > 0 && (
        <Botao variante="fantasma" className="self-start" onClick={() => aoMudar([])}>
          {doGrupo.length ? 'Voltar às do grupo' : 'Deixar ver todas'}
        </Botao>
      )}
      <BotaoDeLigar
        cor="fuchsia"
        ligado={recebe}
        onClick={() => aoMudarAlertas(!recebe)}
        titulo={recebe ? '🔔 Recebe os alarmes desta operação' : '🔕 Não recebe alarme'}
        ajuda={ajudaDoAlarme(recebe, casas.length || doGrupo.length)}
      />
    </section>
  )
}
