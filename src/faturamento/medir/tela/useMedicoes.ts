import { useMemo } from 'react'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import type { Posto } from '@/escalas/tipos'
import { useEmpresa } from '@/sessao/empresa'
import type { EncerramentoDeContrato } from '../../contratos/contratoSituacao'
import { useContextoDoFaturamento } from '../../emitir/useContextoDoFaturamento'
import type { Contrato } from '../../tipos'
import type { Medicao } from '../tipos'

export function useMedicoes() {
  const { pertenceEmpresa } = useEmpresa()
  const { contexto, carregando } = useContextoDoFaturamento()
  const medicoes = useCollection<Medicao>('medicoes')
  const contratos = useCollection<Contrato>('contratos')
  const encerramentos = useCollection<EncerramentoDeContrato & { id: string }>('contratos_encerramentos')
  const clientes = useCollection<Cliente>('clientes')
  const empresas = useCollection<Empresa>('empresas')
  const postos = useCollection<Posto>('postos')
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
    carregando: carregando || leituras.some(({ loading }) => loading),
    erro: leituras.find(({ error }) => error)?.error,
  }
}

export type DadosDasMedicoes = ReturnType<typeof useMedicoes>
