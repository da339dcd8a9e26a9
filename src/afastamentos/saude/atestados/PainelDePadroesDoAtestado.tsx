import { onde } from '@nuvem/cliente/banco'
import { chaveDoMedico } from '@/afastamentos/atestado'
import { padroesDoAtestado } from '@/afastamentos/ausencias/padroesDoAtestado'
import { useSaudeDaPessoa } from '@/afastamentos/ausencias/saudeDaAusencia'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { folgaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { feriadosPorPosto } from '../feriadosPorPosto'
import { agruparAtestados, type GrupoDeAtestado } from './grupoDeAtestado'

export function PainelDePadroesDoAtestado({ atestado }: { atestado: GrupoDeAtestado }) {
  const { funcionarioId, postoId, grupoId } = atestado
  const dela = onde('funcionarioId', '==', funcionarioId)
  const ausencias = useOcorrencias(AUSENCIAS, dela)
  const lotacoes = useCollection('escalas', dela)
  const ferias = useCollection('ferias', dela)
  const saude = useSaudeDaPessoa(funcionarioId)
  const posto = useDoc('postos', postoId)
  const parametros = useParametrosDP()
  const { carregando, erro } = juntarLeituras(ausencias, lotacoes, ferias, saude, posto)
  if (erro)
    return (
      <p className="text-xs text-red-700">
        {mensagemDeErro(erro, 'ler o histórico da pessoa para conferir os padrões')}
      </p>
    )
  if (parametros.carregando || carregando) return null

  const doPosto = lotacoes.data.filter(lotacao => lotacao.postoId === postoId)
  const lotacao = doPosto.find(lotacaoEmVigor) ?? doPosto[0] ?? lotacoes.data.find(lotacaoEmVigor)
  const feriado = feriadosPorPosto(posto.data ? [posto.data] : [], parametros.config)
  const achados = padroesDoAtestado(atestado, {
    hoje: hoje(),
    outros: agruparAtestados(ausencias.data).filter(outro => outro.grupoId !== grupoId),
    ehFeriado: dia => feriado(postoId, dia),
    folgaDaEscala: lotacao && (dia => folgaNaData(lotacao, dia) && !periodoNaData(lotacao.escalaZerada, dia)),
    emFerias: dia =>
      ferias.data.some(({ status, inicio, fim }) => status !== 'Cancelada' && inicio <= dia && dia <= fim),
    turnoNoturno: !!lotacao?.horaEntrada && !!lotacao.horaSaida && lotacao.horaSaida <= lotacao.horaEntrada,
    profissionalDe: id => chaveDoMedico(saude.porGrupo.get(id)?.medico),
  })
  if (!achados.length) return null
  return (
    <Aviso gravidade="info">
      <strong className="font-semibold">O que o sistema notou</strong>
      <ul className="my-1 list-disc pl-4">
        {achados.map(({ chave, texto }) => (
          <li key={chave}>{texto}</li>
        ))}
      </ul>
      <p className="text-xs">
        Não é acusação: são fatos para o DP olhar. A decisão é sua — o atestado vale até prova em contrário.
      </p>
    </Aviso>
  )
}
