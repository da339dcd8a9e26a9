import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { consolidarMes } from './consolidarMes'
import { guardarRetrato } from './guardarRetrato'

export default funcao({
  entrada: z.object({ testarMonitoramento: z.boolean() }),
  quem: cuidaDaPlataforma,
  async executar({ testarMonitoramento }, contexto) {
    const { banco, uso } = contexto
    // Quem só quer saber se a contagem se lê não espera pela soma de todos os clientes.
    if (!testarMonitoramento) await consolidarMes(banco, somarDias(hoje(), -2))
    await uso.guardar()
    const erro = await guardarRetrato(contexto, hoje())
    return { retrato: { situacao: erro ? ('erro' as const) : ('ok' as const), erro } }
  },
})
