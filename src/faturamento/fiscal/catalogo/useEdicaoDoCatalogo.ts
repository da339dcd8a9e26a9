import { useMemo, useRef, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { useToast } from '@/data/ui/avisos/toasts'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { useAuth } from '@/sessao/contexto'
import { marcarOQueFaltaConfirmar } from '../confirmacoes'
import type { ServicosFiscais } from '../tipos'
import { salvarCatalogo } from './salvarCatalogo'

export type EdicaoDoCatalogo = ReturnType<typeof useEdicaoDoCatalogo>

/** Enquanto nada foi editado, acompanha o que está gravado; as confirmações são sempre as de lá. */
export function useEdicaoDoCatalogo(lido: ServicosFiscais, direitos: { podeEditar: boolean; ehAdmin: boolean }) {
  const [{ ator }, avisar, baseLegal] = [useAuth(), useToast(), useFonteDaBase()]
  const rascunho = useRascunhoAoVivo(lido)
  const { form, aoAbrir, alterado } = rascunho
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  const [salvando, setSalvando] = useState(false)
  /** Sobe a cada descarte, para os campos largarem o texto que não chegou a ser um número. */
  const [descartes, setDescartes] = useState(0)
  const erros = useRef(new Map<string, string>()).current
  const config = useMemo(
    () => (alterado ? marcarOQueFaltaConfirmar({ ...form, confirmacoes: lido.confirmacoes }) : lido),
    [alterado, form, lido],
  )

  function largarORascunho() {
    rascunho.descartar()
    setMarcas({})
  }

  async function salvar() {
    if (!ator) return
    const [erro] = erros.values()
    if (erro) return avisar(`Corrija o percentual antes de salvar: ${erro}`, 'error')
    setSalvando(true)
    const autor = { por: ator.nome || ator.email || 'usuário', porUid: ator.uid }
    const problema = await salvarCatalogo({
      aoAbrir,
      lido,
      editado: config,
      marcas,
      autor,
      baseLegal,
    })
    setSalvando(false)
    if (problema) return avisar(problema, 'error')
    largarORascunho()
    avisar('Configuração fiscal salva.', 'success')
  }

  return {
    ...direitos,
    config,
    marcas,
    erros,
    salvando,
    descartes,
    mudou: alterado || Object.keys(marcas).length > 0,
    mudar: rascunho.mudar,
    marcar: (chave: string, marcada: boolean) => setMarcas({ ...marcas, [chave]: marcada }),
    descartar() {
      largarORascunho()
      setDescartes(descartes + 1)
    },
    salvar,
  }
}
