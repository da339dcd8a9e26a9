import { useMemo } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useDosAmbientes } from '../console/useDosAmbientes'
import { IMPLANTACOES, type ResumoDaImplantacao } from './colecoes'

/** A implantação de cada cliente que esta pessoa atende, pelo id dele; nula enquanto não chegam. */
export function useImplantacoes() {
  const { registros, erro } = useDosAmbientes<ResumoDaImplantacao>(IMPLANTACOES, 'orgId')
  return { implantacoes: useMemo(() => registros && mapaPorId(registros), [registros]), erro }
}
