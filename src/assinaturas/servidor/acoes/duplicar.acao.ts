/*
 * Builds the draft of a new document out of an existing one and returns it, without changing the
 * envelope it came from. Each original file is copied to a draft path of the acting user, and the
 * fields are re-pointed from the old document ids to the new ones. People pass through
 * `comoFoiPedida`, so answers and dates stay behind.
 */
import { buffer } from 'node:stream/consumers'
import { z } from 'zod'
import { caminhoDoRascunho, novoIdLocal } from '../../envelope/pedido'
import { tituloDo } from '../../envelope/situacao'
import type { SignatarioDoPedido } from '../../tipos'
import { acaoDaAssinatura } from '../acao'

/** A pessoa como foi pedida, sem nada do que já aconteceu neste documento. */
const comoFoiPedida = (pessoa: SignatarioDoPedido): SignatarioDoPedido => ({
  id: pessoa.id,
  nome: pessoa.nome,
  cpf: pessoa.cpf,
  email: pessoa.email,
  celular: pessoa.celular,
  papel: pessoa.papel,
  ordem: pessoa.ordem,
  canais: pessoa.canais,
  fatores: pessoa.fatores,
  canalDoLink: pessoa.canalDoLink,
  funcionarioId: pessoa.funcionarioId,
  rubricarTodas: pessoa.rubricarTodas,
  ...(pessoa.anexoPedido && { anexoPedido: pessoa.anexoPedido }),
  ...(pessoa.contatoId && { contatoId: pessoa.contatoId }),
  ...(pessoa.usuarioId && { usuarioId: pessoa.usuarioId, setorId: pessoa.setorId, cargo: pessoa.cargo }),
  ...(pessoa.metodos && { metodos: pessoa.metodos }),
})

export default acaoDaAssinatura({
  entrada: z.object({}),
  naLixeira: true,
  async executar(_, { contexto: { arquivos, ator }, ambiente, envelope }) {
    // Maps old document id to new one. The loop fills it and `campos` reads it at the end, so the
    // copying has to come first.
    const novos = new Map<string, string>()
    const documentos: { rascunhoCaminho: string; nome: string }[] = []
    for (const { id, nome, caminho } of envelope.documentos ?? []) {
      const novo = novoIdLocal('d')
      const rascunhoCaminho = caminhoDoRascunho(ambiente, ator.uid, novo)
      const bytes = await buffer(await arquivos.abrir(await arquivos.ler(caminho)))
      await arquivos.guardar({ caminho: rascunhoCaminho, bytes, porUid: ator.uid })
      novos.set(id, novo)
      documentos.push({ rascunhoCaminho, nome })
    }
    const { lembrete, tipoDocumento, modeloId, signatarios = [], campos = [] } = envelope
    return {
      titulo: tituloDo(envelope),
      pasta: envelope.pasta ?? '',
      etiquetas: envelope.etiquetas ?? [],
      modo: envelope.modo ?? 'assinatura',
      ordem: envelope.ordem ?? 'paralela',
      mensagem: envelope.mensagem ?? '',
      prazoDias: envelope.prazoDias ?? 0,
      lembreteACadaDias: envelope.lembreteACadaDias ?? 0,
      ...(lembrete && { lembrete }),
      ...(tipoDocumento && { tipoDocumento }),
      ...(modeloId && { modeloId }),
      documentos,
      signatarios: signatarios.map(comoFoiPedida),
      campos: campos.flatMap(campo => {
        // A field whose document was not copied is dropped: if only d1 became d9, a field on d1
        // moves to d9, while one on d7 gives `[]` and disappears in `flatMap`.
        const documentoId = novos.get(campo.documentoId)
        return documentoId ? { ...campo, documentoId } : []
      }),
    }
  },
})
