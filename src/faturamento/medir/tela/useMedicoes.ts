import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useContextoDoFaturamento } from '../../emitir/useContextoDoFaturamento'

export function useMedicoes() {
  const { pertenceEmpresa } = useEmpresa()
  const { contexto, carregando, erro } = useContextoDoFaturamento()
  const medicoes = useCollection('medicoes')
  const contratos = useCollection('contratos')
  const encerramentos = useCollection('contratos_encerramentos')
  const clientes = useCollection('clientes')
  const empresas = useCollection('empresas')
  const postos = useCollection('postos')
  const leituras = [medicoes, contratos, encerramentos, clientes, empresas, postos]
  return {
    contexto,
    medicoes: useMemo(
      () =>
        medicoes.data
          .filter(({ empresaId }) => pertenceEmpresa(empresaId))
          .sort((a, b) => b.competencia.localeCompare(a.competencia)),
      [medicoes.data, pertenceEmpresa],
    ),
    contratos: useMemo(() => mapaPorId(contratos.data), [contratos.data]),
    clientes: useMemo(() => mapaPorId(clientes.data), [clientes.data]),
    empresas: empresas.data,
    postos: postos.data,
    encerramentos: encerramentos.data,
    carregando: carregando || leituras.some(uma => uma.carregando),
    erro: erro ?? leituras.find(uma => uma.erro)?.erro,
  }
}

export type DadosDasMedicoes = ReturnType<typeof useMedicoes>
