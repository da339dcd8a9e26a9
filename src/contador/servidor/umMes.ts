/*
 * Input schema for a month: a string that ehMes accepts.
 */
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'

export const umMes = z.string().refine(ehMes, 'Escolha a competência.')
