/*
 * Gives the record's tab its eSocial section, which has two faces. A normal record gets the button
 * that opens the sending window; one with a cancelled contract gets a blocking notice, where an
 * Admin also finds the button to undo the cancellation. The undo asks for a reason and sends the
 * request to the server, and nothing is changed here in the browser.
 */
import { cuidaDoEsocial } from '@/cadastro/esocial/direitos'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { MINIMO_DO_MOTIVO } from '@/cadastro/esocial/situacoes'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { vaiAoEsocial } from '../../admissao/categoria'
import { usePedido } from '../usePedido'
import { EnviarAoEsocialDaFicha } from './EnviarAoEsocialDaFicha'

function DesfazerOCancelamento({ f: { id: funcionarioId, empresaId = '' } }: { f: Funcionario }) {
  const { ocupado, pedir } = usePedido()
  const desfazer = () =>
    pedir(async () => {
      const motivo = await pedirTexto({
        titulo: 'Desfazer o cancelamento',
        mensagem: 'A pessoa volta à folha, à escala e ao relógio. Depois, mande a admissão ao eSocial de novo.',
        rotulo: 'Motivo',
        minimo: MINIMO_DO_MOTIVO,
        maximo: 500,
        confirmar: 'Desfazer',
      })
      // Leaving the question without a reason ends the request with null: nothing is sent and
      // there is no success message.
      if (!motivo) return null
      // The import is type-only: it gives the request and the answer their types without bringing
      // the server action into the browser's code.
      const { avisos } = await pedirAoEsocial<
        typeof import('../contratacao/servidor/desfazerCancelamentoDaContratacao.acao')
      >({ acao: 'desfazerCancelamentoDaContratacao', empresaId, funcionarioId, motivo })
      // The server's warnings are joined to the same sentence, so they reach the user along with
      // the confirmation.
      return ['Cancelamento desfeito.', ...avisos].join(' ')
    })
  return (
    <Botao variante="secundario" disabled={ocupado} onClick={desfazer}>
      Desfazer o cancelamento
    </Botao>
  )
}

export function EsocialNaFicha({ ficha: { guardada: f } }: PropsDaAba) {
  const { ator } = useAuth()
  // A record not saved yet has no guardada, and so no section. The same happens without a company,
  // for users who do not look after eSocial, and for people whose category does not go there.
  if (!f?.empresaId || !ator || !cuidaDoEsocial(ator) || !vaiAoEsocial(f)) return null
  return (
    <SecaoDaPagina>
      {f.contratacaoCancelada ? (
        <Aviso gravidade="impede" acoes={temPapel(ator, 'Admin') && <DesfazerOCancelamento f={f} />}>
          Contratação cancelada: a pessoa está fora da folha, da escala, do relógio e dos benefícios. Só um Admin
          desfaz.
        </Aviso>
      ) : (
        <div className="flex flex-wrap items-center justify-between gap-3 text-sm text-slate-600">
          <p>A admissão e as alterações saem da ficha como está salva.</p>
          <EnviarAoEsocialDaFicha f={f} />
        </div>
      )}
    </SecaoDaPagina>
  )
}
