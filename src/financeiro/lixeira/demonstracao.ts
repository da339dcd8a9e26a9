/*
 * Supplies the demonstration with one excluded expense, dated relative to `hoje` so that it looks
 * recent on whatever day it is generated.
 */
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { somarDias } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Despesa } from '@/data/lancamentos/despesa'
import { QUEM_FATURA } from '@/faturamento/demonstracao/historia'

export const parte: ParteDaDemonstracao = {
  gerar(hoje) {
    const ontem = somarDias(hoje, -1)
    // One instant serves both the cancellation and the exclusion, as both come from the same act.
    // With "Pendente" as the earlier status, the history shows no cancellation and restoring gives
    // no warning.
    const [em, { nome: por, uid: porUid }] = [`${ontem}T17:10:00.000Z`, QUEM_FATURA]
    return [
      documento<Despesa>('despesas', {
        id: 'excluida-extintores',
        descricao: 'Recarga dos extintores',
        fornecedorNome: 'Chama Zero Extintores',
        empresaId: SERVICOS,
        categoriaId: 'des-outras',
        valorCentavos: 640_00,
        dataCompetencia: ontem,
        dataVencimento: somarDias(hoje, 9),
        status: 'Cancelada',
        canceladaEm: em,
        canceladaPor: por,
        exclusao: { motivo: 'O serviço é por conta do condomínio.', por, porUid, em, statusAnterior: 'Pendente' },
      }),
    ]
  },
}
