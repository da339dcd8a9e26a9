/*
 * Holds the state of the one-off order form and derives from it what the screen shows. The start
 * date decides the month, the month decides which base and orders are read, and the chosen people,
 * benefits and period feed planejarAvulso. The plan stays null until its inputs have loaded and
 * the period is valid, while validation of the form runs on every render.
 */
import { useMemo, useState } from 'react'
import { ESCOLHA_VAZIA, type EscolhaDePessoas, pessoasDaEscolha } from '@/cadastro/equipe/escolha'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Beneficio } from '../../compraDeBeneficio'
import { BENEFICIOS } from '../../pedidos/estados'
import { lugarNoMes } from '../../pedidos/lugarNoMes'
import {
  type PedidoAvulso,
  periodoAteOFimDoMes,
  validarPedidoAvulso,
  validarPeriodoDoAvulso,
} from '../../pedidos/pedidoAvulso'
import { pessoaParaEscolha } from '../../pedidos/recorteDoPedido'
import { usePedidos } from '../../pedidos/usePedidos'
import { useBaseDoPedido } from '../useBaseDoPedido'
import { useFornecedoras } from '../useFornecedoras'
import { planejarAvulso } from './planoDaTela'

export function usePedidoAvulso(inicial: Required<PedidoAvulso>) {
  // The initialiser runs on the first render, so later changes to inicial do not reach the form.
  // An empty de becomes today; an empty ate becomes the end of that month, or '' when no period
  // can be worked out.
  const [form, setForm] = useState(() => {
    const de = inicial.de || hoje()
    const beneficios: readonly Beneficio[] = BENEFICIOS
    const quem: EscolhaDePessoas = { ...ESCOLHA_VAZIA, modo: 'manual', ids: inicial.ids }
    return {
      motivo: inicial.motivo as string,
      de,
      ate: inicial.ate || (periodoAteOFimDoMes(de)?.ate ?? ''),
      observacao: '',
      beneficios,
      quem,
    }
  })
  const { de, ate, beneficios, quem } = form
  // '2025-03-14' gives '2025-03'. While the date is incomplete or invalid, today's month keeps the
  // reads below on a real month.
  const competencia = (ehDiaIso(de) ? de : hoje()).slice(0, 7)
  const { base, erro } = useBaseDoPedido(competencia)
  const pedidos = usePedidos([['competencia', '==', competencia]])
  const { carregando: semFornecedoras, ...fornecedoras } = useFornecedoras()
  const { fornecedoraDe } = fornecedoras
  const clientes = useCollection('clientes').data

  const pessoas = useMemo(() => {
    const porId = mapaPorId(clientes)
    if (!base) return []
    return base.funcionarios
      .filter(naoEhFreelancer)
      .map(func => pessoaParaEscolha({ func, ...lugarNoMes(base, func, competencia) }, id => porId.get(id)?.nome))
  }, [base, clientes, competencia])
  const escolhidas = useMemo(() => pessoasDaEscolha(pessoas, quem).map(({ ficha }) => ficha), [pessoas, quem])
  // Planning before the orders arrive would treat the month as having no earlier purchases, so
  // loading and failed reads both hold it back.
  const pronto = !pedidos.carregando && !pedidos.erro && !semFornecedoras && validarPeriodoDoAvulso(de, ate).ok
  const plano = useMemo(
    () =>
      base && pronto && escolhidas.length
        ? planejarAvulso(
            { pessoas: escolhidas, beneficios, periodo: { de, ate } },
            { base, competencia, fornecedoraDe },
            pedidos.data,
          )
        : null,
    [base, pronto, escolhidas, beneficios, de, ate, competencia, fornecedoraDe, pedidos.data],
  )
  return {
    form,
    base,
    clientes,
    pessoas,
    plano,
    fornecedoras,
    // Merges into the form of the current render, so fields that change together belong in one
    // call; a second call in the same handler would start from the old form.
    mudar: (parte: Partial<typeof form>) => setForm({ ...form, ...parte }),
    validado: validarPedidoAvulso(form),
    erro: erro ?? (pedidos.erro && mensagemDeErro(pedidos.erro, 'ler os pedidos do mês')),
  }
}
