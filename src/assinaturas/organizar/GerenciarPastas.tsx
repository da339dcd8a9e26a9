/*
 * Lets the user create folders by typing a path and delete existing ones from a sorted list. A
 * typed path goes through conferirNovaPasta, which either returns the path in its stored form or a
 * message, and then through gravar to addItem. Creating depends on the inserir permission, while
 * the list and its delete buttons are shown regardless. Both operations report failures through
 * the same error state.
 */
import { Folder, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { addItem, deleteItem } from '@/data/gravacao/itens'
import { compararTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { PastaDeAssinaturas } from '../tipos'
import { conferirNovaPasta } from './pastas'

/**
 * The openings of the two failure messages; the reason from mensagemDeErro is joined on after a
 * colon.
 */
const FRASES = { criar: 'Não consegui criar a pasta', apagar: 'Não consegui apagar' }

export function GerenciarPastas({ pastas }: { pastas: readonly PastaDeAssinaturas[] }) {
  const { ator } = useAuth()
  const podeCriar = !!ator && atorPode(ator, 'inserir')
  const [texto, setTexto] = useState('')
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    mostrarErro: setErro,
    // The opening is chosen by comparing the label with 'criar a pasta', which must stay identical
    // to the one criar passes to gravar. With a different spelling, a failed creation would be
    // announced as a failed deletion.
    frase: (falha, oQue) =>
      `${oQue === 'criar a pasta' ? FRASES.criar : FRASES.apagar}: ${mensagemDeErro(falha, oQue)}`,
  })

  async function criar() {
    // Enter reaches this function even when the button is disabled, so blank text is dropped here
    // too, without a message.
    if (!texto.trim()) return
    const pedida = conferirNovaPasta(
      texto,
      pastas.map(({ caminho }) => caminho),
    )
    if (pedida.erro !== undefined) return setErro(pedida.erro)
    const criou = await gravar(async () => {
      // Stores the path that conferirNovaPasta returned and not the raw text: " Contratos /  Anos
      // 2026 " is saved as "Contratos/Anos 2026".
      await addItem('assinaturas_pastas', { caminho: pedida.caminho })
      return ''
    }, 'criar a pasta')
    // The field is emptied after a successful write; on failure the text stays for another try.
    if (criou) setTexto('')
  }

  // Deletes at once, with no question in between. The delete buttons are not disabled by gravando,
  // so a second folder can be clicked while the first is still being removed. The id goes along as
  // a third argument, which tells the calls for different folders apart.
  const apagar = (id: string) =>
    gravar(
      async () => {
        await deleteItem('assinaturas_pastas', id)
        return ''
      },
      'apagar a pasta',
      id,
    )

  return (
    <div className="flex flex-col gap-3">
      {podeCriar && (
        <div className="flex flex-wrap gap-2">
          <CampoTexto
            aria-label="Nova pasta"
            placeholder="Ex.: Contratos/2026 ou Termos/EPI"
            className="min-w-0 flex-1"
            value={texto}
            aoMudar={setTexto}
            onKeyDown={({ key }) => key === 'Enter' && void criar()}
          />
          <Botao
            variante="secundario"
            icone={<Plus aria-hidden size={16} />}
            disabled={gravando || !texto.trim()}
            onClick={() => void criar()}
          >
            Criar pasta
          </Botao>
        </div>
      )}
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      )}
      {pastas.length ? (
        <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200 text-sm">
          {pastas
            .toSorted((a, b) => compararTexto(a.caminho, b.caminho))
            .map(({ id, caminho }) => (
              <li key={id} className="flex items-center gap-2 py-1 pr-1 pl-3">
                <Folder aria-hidden size={15} className="shrink-0 text-slate-500" />
                <span className="min-w-0 flex-1 break-words">{caminho}</span>
                <BotaoIcone
                  title="Tira a pasta da lista; documento nenhum muda de pasta"
                  aria-label={`Apagar a pasta ${caminho}`}
                  onClick={() => void apagar(id)}
                >
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              </li>
            ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">
          Nenhuma pasta criada à mão. As pastas usadas nos envios aparecem sozinhas na lista de documentos.
        </p>
      )}
    </div>
  )
}
