/*
 * Gathers in one hook the registers that the reports share: lists, categories, names by axis, the
 * selected company and the branding. Every read feeds a single loading and error state, so a
 * screen can wait on this hook alone.
 */
import { useMemo } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { recorteDaEmpresa } from '../papeis/recorteDaEmpresa'
import { useCentrosDeCusto } from '../plano/useCentrosDeCusto'
import { usePlanoDeContas } from '../plano/usePlanoDeContas'
import type { NomeNoEixo } from './motor/colunas'

export function useCadastrosDosRelatorios() {
  const { ator } = useAuth()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const postos = useColecaoConferida('postos')
  const contratos = useColecaoConferida('contratos')
  const clientes = useColecaoConferida('clientes')
  const contratantes = useColecaoConferida('eventos_clientes')
  const empresas = useColecaoConferida('empresas')
  const centros = useCentrosDeCusto()
  const plano = usePlanoDeContas()
  const { carregando, erro } = estadoDasLeituras(postos, contratos, clientes, contratantes, empresas, centros, plano)

  // Memoized so that listas and nomeDe keep their identity until one of the source lists changes.
  const nomes = useMemo(() => {
    const listas = { cliente: clientes.data, posto: postos.data, setor: centros.centros, empresa: empresas.data }
    // Quem contrata noites de evento tem um cadastro só dele.
    const comNome = [['cliente', contratantes.data] as const, ...Object.entries(listas)]
    // Keys join axis and id, as in "posto/7", so equal ids on different axes don't collide. The
    // event contractors go in first under "cliente", so a client with the same id overrides them.
    // They can be found through nomeDe but are not part of listas.cliente.
    const porId = new Map(comNome.flatMap(([eixo, lista]) => lista.map(um => [`${eixo}/${um.id}`, um.nome] as const)))
    const nomeDe: NomeNoEixo = (eixo, id) => porId.get(`${eixo}/${id}`)
    return { listas, nomeDe }
  }, [clientes.data, contratantes.data, postos.data, centros.centros, empresas.data])

  // useMarcaDoFinanceiro is a hook called inside this object, so an early return placed above
  // would change the hook order.
  return {
    postos: postos.data,
    contratos: contratos.data,
    empresas: empresas.data,
    categorias: plano.categorias,
    ...nomes,
    empresaId,
    carregando,
    erro,
    marca: useMarcaDoFinanceiro(),
    textoDaEmpresa: recorteDaEmpresa(ator, empresaId, empresas.data),
  }
}

export type CadastrosDosRelatorios = ReturnType<typeof useCadastrosDosRelatorios>
