import type { Dia } from '@/data/calendario/dias'
import { conhecedorDosPostos, empresaDaOperacao, type RegistroDaOperacao } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type EstadoDaLeitura, estadoDasLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { naData } from '@/data/passado/passado'
import { useAuth } from '@/sessao/contexto'
import { useMarcaDaEmpresa } from './useMarcaDaEmpresa'

type NoPosto = RegistroDaOperacao & { data: Dia }

export interface QuemServeOPosto {
  /** A empresa do grupo que servia o posto no dia; vazia, se não se sabe. */
  empresaDoPosto: (onde: NoPosto) => string
  /** A do que se assina lá. */
  marcaDoPosto: (onde: NoPosto) => MarcaDoPapel
  /** Antes dela, o papel sairia sem a empresa. Quem não pode ler os contratos não espera por eles. */
  leitura: EstadoDaLeitura
}

export function useMarcaDoPosto(): QuemServeOPosto {
  const { ator } = useAuth()
  const marcaDe = useMarcaDaEmpresa()
  const { data: postos, ...dosPostos } = useCollection('postos')
  const { data: contratos, ...dosContratos } = useCollection('contratos')
  function empresaDoPosto(onde: NoPosto): string {
    const postosPorId = mapaPorId(postos)
    const posto = postosPorId.get(onde.postoId ?? '')
    // Pelos contratos de uma empresa só, o posto da outra pareceria dela.
    const seSabe = conhecedorDosPostos(ator, contratos)(posto ? naData(posto, onde.data) : {})
    return seSabe ? empresaDaOperacao(onde, postosPorId, contratos) : ''
  }
  return {
    empresaDoPosto,
    marcaDoPosto: onde => marcaDe(empresaDoPosto(onde)),
    leitura: estadoDasLeituras(seTiverAcesso(dosPostos), seTiverAcesso(dosContratos)),
  }
}
