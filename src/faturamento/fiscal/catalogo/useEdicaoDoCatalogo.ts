/*
 * Holds the editing session of the catalogue: the live draft, the pending confirmation marks and
 * the errors of the percentage fields. Components read config and call mudar or marcar; salvar
 * first demands that the errors be fixed, then runs salvarCatalogo through gravar. The draft and
 * the marks are dropped together, after a successful save or on discard.
 */
import { useMemo, useRef, useState } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { useAuth } from '@/sessao/contexto'
import { marcarOQueFaltaConfirmar } from '../confirmacoes'
import type { ServicosFiscais } from '../tipos'
import { salvarCatalogo } from './salvarCatalogo'

export type EdicaoDoCatalogo = ReturnType<typeof useEdicaoDoCatalogo>

/** Enquanto nada foi editado, acompanha o que está gravado; as confirmações são sempre as de lá. */
export function useEdicaoDoCatalogo(lido: ServicosFiscais, direitos: { podeEditar: boolean; ehAdmin: boolean }) {
  const [{ ator }, baseLegal] = [useAuth(), useFonteDaBase()]
  const { gravar, gravando } = useGravacao()
  const rascunho = useRascunhoAoVivo(lido)
  const { form, aoAbrir, alterado } = rascunho
  // Kept apart from the draft, by keys such as 'servico:v'. A false entry is meaningful: it asks
  // for the stored confirmation to be removed.
  const [marcas, setMarcas] = useState<Record<string, boolean>>({})
  /** Sobe a cada descarte, para os campos largarem o texto que não chegou a ser um número. */
  const [descartes, setDescartes] = useState(0)
  // The same map lives through all renders, and each percentage field writes its own error there.
  // Changing it triggers no render, so it is read only when saving.
  const erros = useRef(new Map<string, string>()).current
  // With edits, the confirmed state is worked out again over the draft, so changing a signed item
  // shows it as unconfirmed before saving.
  const config = useMemo(
    () => (alterado ? marcarOQueFaltaConfirmar({ ...form, confirmacoes: lido.confirmacoes }) : lido),
    [alterado, form, lido],
  )

  function largarORascunho() {
    rascunho.descartar()
    setMarcas({})
  }

  // Reports just the first error; an empty map leaves percentual undefined.
  const { cobrarErros } = useErrosDoFormulario(() => {
    const [erro] = erros.values()
    return { percentual: erro && `Corrija o percentual antes de salvar: ${erro}` }
  })

  async function salvarConfiguracao() {
    if (!ator) return null
    const autor = { por: ator.nome || ator.email || 'usuário', porUid: ator.uid }
    const problema = await salvarCatalogo({
      aoAbrir,
      lido,
      editado: config,
      marcas,
      autor,
      baseLegal,
    })
    // Throwing turns the returned sentence into a failure for gravar, and does so before the draft
    // is dropped, so the edits survive a refused save.
    if (problema) throw new Error(problema)
    largarORascunho()
    return 'Configuração fiscal salva.'
  }

  return {
    ...direitos,
    config,
    marcas,
    erros,
    salvando: gravando,
    descartes,
    mudou: alterado || Object.keys(marcas).length > 0,
    mudar: rascunho.mudar,
    marcar: (chave: string, marcada: boolean) => setMarcas({ ...marcas, [chave]: marcada }),
    // Only an explicit discard raises the counter; a successful save drops the draft without it.
    descartar() {
      largarORascunho()
      setDescartes(descartes + 1)
    },
    // A truthy result from cobrarErros ends here, and nothing is written.
    salvar: () => cobrarErros() || gravar(salvarConfiguracao),
  }
}
