import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import type { EsocialDaEmpresa } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'

export interface QuemEnvia {
  quem: 'este' | 'anterior'
  /** A primeira competência que sai por este sistema. */
  desde: Mes | null
  sistemaAnterior: string
}

export function quemEnviaOEsocial(esocial: EsocialDaEmpresa | null | undefined): QuemEnvia {
  const registro = esocial?.jaNoGoverno
  const sistemaAnterior = registro?.sistemaAnterior?.trim() || 'sistema anterior'
  if (!registro) return { quem: 'este', desde: null, sistemaAnterior }
  return registro.quemEnvia === 'este' && ehMes(registro.primeiraCompetencia)
    ? { quem: 'este', desde: registro.primeiraCompetencia, sistemaAnterior }
    : { quem: 'anterior', desde: null, sistemaAnterior }
}

interface EnvioPretendido {
  ambiente: AmbienteDoEsocial
  esocialDaEmpresa: EsocialDaEmpresa | null | undefined
  codigo: string
  /** O mês, ou o ano do 13º. Só conta nos periódicos. */
  competencia?: string
}

/** Por que o evento não pode sair por aqui enquanto a empresa envia por outro sistema; nulo quando pode. */
export function bloqueioDaConvivencia({
  ambiente,
  esocialDaEmpresa,
  codigo,
  competencia,
}: EnvioPretendido): string | null {
  // As rubricas daqui vão numa tabela própria e não colidem: podem ir antes da virada.
  if (ambiente !== 'producao' || codigo === 'S-1010') return null
  const { quem, desde, sistemaAnterior } = quemEnviaOEsocial(esocialDaEmpresa)
  if (quem === 'anterior')
    return `Esta empresa ainda manda o eSocial pelo ${sistemaAnterior}: na produção, este sistema só consulta (o ${codigo} colidiria com o que o ${sistemaAnterior} manda). Teste na produção restrita — ou, no dia da troca, marque a virada na ficha da empresa (Administração → Empresas → eSocial, "Quem manda o eSocial desta empresa na produção").`
  const mes = competencia?.length === 4 ? `${competencia}-12` : competencia
  return desde && mes && mes < desde && doCatalogo(codigo)?.grupo === 3
    ? `A competência ${competencia} é anterior à virada (${desde}): ela continua com o ${sistemaAnterior}, e o ${codigo} dela não sai por aqui na produção.`
    : null
}
