import { onde } from '@nuvem/cliente/banco'
import type { Ocorrencia } from '@/afastamentos/tipos'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { DIAS_DA_SEMANA_CURTOS, diaBr } from '@/data/calendario/textos'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { GrupoDeAtestado } from './grupoDeAtestado'
import { diasACobrir, type VagaNoDia, vagasDoPostoNoAtestado } from './vagasDoPosto'

const NOMES_A_VISTA = 6

function quemCobre({ podemCobrir }: VagaNoDia): string {
  if (!podemCobrir.length)
    return 'Ninguém do posto, da mesma função, está de folga — chame de outro posto ou um diarista.'
  const outros = podemCobrir.length - NOMES_A_VISTA
  return `De folga e da mesma função: ${podemCobrir.slice(0, NOMES_A_VISTA).join(', ')}${outros > 0 ? ` e mais ${outros}` : ''}.`
}

interface Props {
  atestado: GrupoDeAtestado
  pessoas: ReadonlyMap<string, Funcionario>
}

export function PainelDoPostoDescoberto(props: Props) {
  const dias = diasACobrir(props.atestado, hoje())
  return dias.length ? <VagasDoPosto {...props} de={dias[0]!} ate={dias.at(-1)!} /> : null
}

function VagasDoPosto({ atestado, pessoas, de, ate }: Props & { de: Dia; ate: Dia }) {
  const parametros = useParametrosDP()
  const posto = useDoc('postos', atestado.postoId)
  const contratos = useCollection('contratos')
  const conhece = useConhecedorDosPostos(contratos.data)
  const lotacoes = useCollection('escalas', onde('postoId', '==', atestado.postoId))
  const ferias = useCollection('ferias', onde('fim', '>=', de))
  const ausencias = useCollection<Ocorrencia>(
    AUSENCIAS,
    onde('data', '>=', somarDias(de, -MAXIMO_DE_DIAS_DA_AUSENCIA)),
    onde('data', '<=', ate),
  )
  const { carregando, erro } = juntarLeituras(posto, contratos, lotacoes, ferias, ausencias)
  if (erro) return <p className="text-xs text-red-700">{mensagemDeErro(erro, 'ver se o posto fica descoberto')}</p>
  if (!posto.data || parametros.carregando || carregando) return null
  // O lugar está talvez coberto por quem não se vê, e na agenda também não é uma vaga.
  if (!conhece(posto.data)) return null
  const vagas = vagasDoPostoNoAtestado({
    atestado,
    pessoas,
    posto: posto.data,
    contratos: contratos.data,
    config: parametros.config,
    hoje: hoje(),
    lotacoes: lotacoes.data,
    ausencias: ausencias.data,
    ferias: ferias.data,
  })
  if (!vagas.length) return null
  return (
    <Aviso>
      <strong className="font-semibold">{posto.data.nome || 'O posto'} fica com gente a menos</strong>
      <ul className="my-1 flex flex-col gap-1">
        {vagas.map(vaga => (
          <li key={vaga.dia}>
            <span className="font-medium tabular-nums">
              {DIAS_DA_SEMANA_CURTOS[diaDaSemana(vaga.dia)]} {diaBr(vaga.dia)}
            </span>
            {vaga.vagos === 1 ? ' — falta 1. ' : ` — faltam ${vaga.vagos}. `}
            {quemCobre(vaga)}
          </li>
        ))}
      </ul>
      <p className="text-xs">
        Sugestão: quem escala é a Operação, na agenda (Escalas & Turnos), onde a vaga já aparece aberta.
      </p>
    </Aviso>
  )
}
