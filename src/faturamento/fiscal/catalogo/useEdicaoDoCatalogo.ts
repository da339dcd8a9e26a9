import { useMemo, useRef, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { marcarOQueFaltaConfirmar } from '../confirmacoes'
import type { ServicosFiscais } from '../tipos'
import { salvarCatalogo } from './salvarCatalogo'

export type EdicaoDoCatalogo = ReturnType<typeof useEdicaoDoCatalogo>

/** Enquanto nada foi editado, acompanha o que está gravado; as confirmações são sempre as de lá. */
export function useEdicaoDoCatalogo(lido: ServicosFiscais, direitos: { podeEditar: boolean; ehAdmin: boolean }) {
  const [{ ator }, avisar, baseLegal] = [useAuth(), useToast(), useFonteDaBase()]
  const [edicao, setEdicao] = useState<{ aoAbrir: ServicosFiscais; editado: ServicosFiscais } | null>(null)
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  const [salvando, setSalvando] = useState(false)
  /** Sobe a cada descarte, para os campos largarem o texto que não chegou a ser um número. */
  const [descartes, setDescartes] = useState(0)
  const erros = useRef(new Map<string, string>()).current
  const config = useMemo(
    () => (edicao ? marcarOQueFaltaConfirmar({ ...edicao.editado, confirmacoes: lido.confirmacoes }) : lido),
    [edicao, lido],
  )

  function largarORascunho() {
    setEdicao(null)
    setMarcas({})
  }

  async function salvar() {
    if (!ator) return
    const [erro] = erros.values()
    if (erro) return avisar(`Corrija o percentual antes de salvar: ${erro}`, 'error')
    setSalvando(true)
    const autor = { por: ator.nome || ator.email || 'usuário', porUid: ator.uid }
    const problema = await salvarCatalogo({
      aoAbrir: edicao?.aoAbrir ?? lido,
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
    mudou: !!edicao || Object.keys(marcas).length > 0,
    mudar: (partes: Partial<ServicosFiscais>) =>
      setEdicao({ aoAbrir: edicao?.aoAbrir ?? lido, editado: { ...config, ...partes } }),
    marcar: (chave: string, marcada: boolean) => setMarcas({ ...marcas, [chave]: marcada }),
    descartar() {
      largarORascunho()
      setDescartes(descartes + 1)
    },
    salvar,
  }
}
