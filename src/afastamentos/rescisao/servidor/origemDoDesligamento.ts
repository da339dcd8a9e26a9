/*
 * Checks the shape of the termination statement a page sends, before the server calculates with
 * it. Amounts are whole cents, days must pass ehDiaIso, and texts and lists have upper bounds. The
 * `satisfies` clause makes the compiler refuse a schema whose output no longer fits
 * EntradaDaRescisao.
 */
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import { TIPOS_DE_DESLIGAMENTO } from '@/folha/rescisao/tiposDeDesligamento'

const dia = z.string().refine(ehDiaIso)
/**
 * Accepts 0 up to R$ 100 million in whole cents, so a negative amount or a fraction of a cent
 * fails.
 */
const centavos = z.number().int().min(0).max(10_000_000_000)
const ate = (maximo: number) => z.number().int().min(0).max(maximo)
const texto = z.string().max(600)

const lancamento = z.object({
  id: texto,
  natureza: texto,
  valorCentavos: centavos,
  descricao: texto.nullish(),
  referencia: texto.nullish(),
})

/**
 * The order of the calls matters: `partial()` makes optional only the fields declared before it,
 * and those added by `extend` stay required. A nullable field may therefore be absent, null or
 * filled, while remuneracaoCentavos must be there and be at least 1.
 */
const calculo = z
  .object({
    avisoTrabalhado: z.boolean(),
    avisoDispensado: z.boolean(),
    dataDoAviso: dia.nullable(),
    indenizacaoDispensada: z.boolean(),
    mediaCentavos: centavos,
    salarioFamiliaCentavos: centavos,
    pensaoCentavos: centavos,
    dependentes: ate(99),
    percAliment: z.number().min(0).max(100),
    vrAlimCentavos: centavos,
    variaveisDoMes: z
      .object({
        horaExtraCentavos: centavos,
        adicionalNoturnoCentavos: centavos,
        faltas: ate(62),
        lancamentos: z.array(lancamento).max(200),
      })
      .nullable(),
    feriasNoMes: z.object({ baseInssCentavos: centavos, inssRetidoCentavos: centavos }).nullable(),
    mesesSemAvo: z.array(ate(12)).max(12),
    decimoJaPagoCentavos: centavos,
    decimoAnualJaFechado: z.boolean(),
    feriasVencidas: z.array(z.object({ de: dia, ate: dia, dias: ate(30), emDobro: z.boolean() })).max(60),
    aquisitivo: z.object({ de: dia, ate: dia, faltas: ate(366), diasJaGozados: ate(366) }).nullable(),
    descontos: z.array(z.object({ rotulo: texto, centavos, fonte: texto })).max(200),
    fgts: z.object({ saldoCentavos: centavos, estimado: z.boolean(), pct: z.number().min(0).max(100) }),
    fimDaExperiencia: dia.nullable(),
    pagamentoEm: dia.nullable(),
  })
  .partial()
  .extend({
    admissao: dia,
    desligamento: dia,
    motivo: z.enum(TIPOS_DE_DESLIGAMENTO),
    remuneracaoCentavos: centavos.min(1),
    avosDeSalario: ate(30),
  }) satisfies z.ZodType<EntradaDaRescisao>

/** Do termo que a página congelou só se aproveitam as escolhas do DP: o resto serve para conferir a conta, que se refaz aqui. */
export const origemDoDesligamento = z.object({
  calculo,
  verbas: z.array(z.object({ id: texto, centavos, tipo: z.enum(['provento', 'desconto']) })).max(500),
  proventosCentavos: centavos,
  descontosCentavos: centavos,
  liquidoCentavos: z.number().int(),
  congeladoEm: z.iso.datetime(),
})
