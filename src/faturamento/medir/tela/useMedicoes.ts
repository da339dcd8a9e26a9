/*
 * Gathers what a measurements screen reads into one object: measurements limited to the companies
 * that pertenceEmpresa accepts, newest month first, with contracts and clients turned into maps by
 * id. The reading state of the six collections is merged with that of the billing context, so the
 * consumer follows one combined state.
 */
import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useEmpresa } from '@/sessao/empresa'
import { useContextoDoFaturamento } from '../../emitir/useContextoDoFaturamento'

export function useMedicoes() {
  const { pertenceEmpresa } = useEmpresa()
  // The context goes out under its own key; what remains is reading state, which juntarLeituras
  // joins with the collections below.
  const { contexto, ...doContexto } = useContextoDoFaturamento()
  const medicoes = useCollection('medicoes')
  const contratos = useCollection('contratos')
  const encerramentos = useCollection('contratos_encerramentos')
  const clientes = useCollection('clientes')
  const empresas = useCollection('empresas')
  const postos = useCollection('postos')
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
    ...juntarLeituras(doContexto, medicoes, contratos, encerramentos, clientes, empresas, postos),
  }
}

export type DadosDasMedicoes = ReturnType<typeof useMedicoes>
