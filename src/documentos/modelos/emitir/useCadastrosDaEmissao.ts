/*
 * Subscribes to the collections that one kind of target needs and turns them into the records the
 * issuing window works with. The reads that are not needed receive semColecao in place of a name,
 * and the states of all six are merged into the result beside the prepared records.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { AlvoDoModelo } from '../modelo'
import { prepararCadastros } from './cadastrosDaEmissao'

/** Só o que este alvo pede: quem emite um comunicado não espera pelas fichas de todo mundo. */
export function useCadastrosDaEmissao(alvo: AlvoDoModelo) {
  // Hooks must run in the same order on every render, so this picks the argument of useCollection,
  // never whether it is called.
  const se = (...alvos: AlvoDoModelo[]) => alvos.includes(alvo)
  const empresas = useCollection('empresas')
  const colaboradores = useCollection(se('colaborador') ? 'funcionarios' : semColecao)
  const escalas = useCollection(se('colaborador') ? 'escalas' : semColecao)
  const postos = useCollection(se('colaborador', 'posto', 'contrato') ? 'postos' : semColecao)
  const clientes = useCollection(se('nenhum') ? semColecao : 'clientes')
  const contratos = useCollection(se('posto', 'contrato') ? 'contratos' : semColecao)
  // Prepared again only when one of the six data references changes.
  const cadastros = useMemo(
    () =>
      prepararCadastros(
        {
          empresas: empresas.data,
          colaboradores: colaboradores.data,
          escalas: escalas.data,
          postos: postos.data,
          clientes: clientes.data,
          contratos: contratos.data,
        },
        hoje(),
      ),
    [empresas.data, colaboradores.data, escalas.data, postos.data, clientes.data, contratos.data],
  )
  return {
    cadastros,
    ...juntarLeituras(empresas, colaboradores, escalas, postos, clientes, contratos),
  }
}
