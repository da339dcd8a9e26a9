/*
 * Finds employees by CPF and returns them in a map keyed by digits only. The list of CPFs becomes
 * a text key, the effect reads once per key and attempt, and the stored result carries both so
 * that stale answers can be told apart.
 */
import { useEffect, useMemo, useState } from 'react'
import { lerComValores } from '@/data/leituras/umaVez'
import { soDigitos } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import type { FuncionarioDaLinha } from './tipos'

type PorCpf = ReadonlyMap<string, FuncionarioDaLinha>

async function buscar(cpfs: readonly string[]): Promise<PorCpf> {
  // Há fichas com o CPF pontuado.
  const formas = cpfs.flatMap(cpf => [cpf, formatarCpf(cpf)])
  const fichas = await lerComValores<{ id: string; nome?: string; cpf: string }>('funcionarios', 'cpf', formas)
  return new Map(
    fichas.map(({ id, nome, cpf }) => {
      // Either spelling in the record ends up under the same digits-only key.
      const cpfDigitos = soDigitos(cpf)
      return [cpfDigitos, { id, nome: nome || 'Funcionário', cpfDigitos }]
    }),
  )
}

const NINGUEM: PorCpf = new Map()

export function useFuncionariosPorCpf(cpfs: readonly string[]) {
  // Removing duplicates and sorting makes the key depend on content, not on the array: ['2', '1',
  // '2'] and ['1', '2'] both give '1,2', so no second read starts.
  const chave = useMemo(() => [...new Set(cpfs)].sort().join(), [cpfs])
  const [tentativa, setTentativa] = useState(0)
  const [lido, setLido] = useState({ chave: '', tentativa, porCpf: NINGUEM, erro: '' })
  useEffect(() => {
    if (!chave) return
    // The cleanup turns this off, so a slow answer for an older key cannot overwrite a newer one.
    let vale = true
    buscar(chave.split(',')).then(
      porCpf => vale && setLido({ chave, tentativa, porCpf, erro: '' }),
      erro => vale && setLido({ chave, tentativa, porCpf: NINGUEM, erro: erro?.message || 'erro desconhecido' }),
    )
    return () => {
      vale = false
    }
  }, [chave, tentativa])
  // Until this holds, porCpf still carries the previous map and the old error is hidden.
  const emDia = lido.chave === chave && lido.tentativa === tentativa
  return {
    porCpf: lido.porCpf,
    carregando: !!chave && !emDia,
    erro: emDia ? lido.erro : '',
    tentarDeNovo: () => setTentativa(tentativa + 1),
  }
}
