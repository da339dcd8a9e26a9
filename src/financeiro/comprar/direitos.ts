import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { ehDoFinanceiro } from '../direitos'

export const cuidaDasCompras = (quem: Ator): boolean => ehDoFinanceiro(quem) || temPapel(quem, 'Suprimentos')

export const lancaAContaDaCompra = (quem: Ator): boolean => ehDoFinanceiro(quem) && atorPode(quem, 'inserir')
