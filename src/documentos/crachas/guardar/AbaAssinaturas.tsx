/*
 * Shows each company's signature and offers two ways to set it. Drawing goes from the pad to two
 * questions, name and role, while the other button copies the signature kept in Eventos; both end
 * in `gravarAssinatura`. The list is drawn from the `config` prop, so a newly stored signature
 * appears when the parent passes the updated config. While a write is running, `gravando` disables
 * the buttons of all the companies.
 */
import { PenLine } from 'lucide-react'
import { useState } from 'react'
import { AssinaturaPad } from '@/assinaturas/pad/AssinaturaPad'
import type { Empresa } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useEventosConfig } from '@/eventos/noite/useEventosConfig'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { CrachasConfig } from '../tipos'
import { assinaturaDaEmpresa } from './assinaturaDaEmpresa'
import { gravarAssinatura } from './gravarAssinatura'

interface Props {
  /**
   * With null, the companies are listed as having no signature yet.
   */
  config: CrachasConfig | null
  empresas: readonly Empresa[]
}

/** Quem autentica os crachás de cada empresa. */
export function AbaAssinaturas({ config, empresas }: Props) {
  const { ator } = useAuth()
  // Serves twice: as the suggested name of who signs, and as the record of who stored the
  // signature.
  const nomeDeQuemEntrou = ator?.nome ?? ''
  const { cfg: eventos, pronto, erro } = useEventosConfig()
  // The company being signed for; null keeps the pad closed.
  const [assinando, setAssinando] = useState<Empresa | null>(null)
  const notify = useToast()
  const { gravar, gravando } = useGravacao({ frase: (erro, acao) => `Não consegui ${acao}: ${motivoDoErro(erro)}.` })

  // Runs once the drawing is confirmed. The pad stays mounted under the first question and closes
  // when that is answered, before the role is asked.
  async function guardar(empresa: Empresa, rubricaDataUrl: string) {
    const detalhes = [{ rotulo: 'Empresa', valor: empresa.nome }]
    const nome = (
      await pedirTexto({
        titulo: 'Quem autentica os crachás desta empresa?',
        mensagem: 'A assinatura desenhada vai em todo crachá desta empresa, com este nome embaixo.',
        detalhes,
        rotulo: 'Nome de quem autentica',
        umaLinha: true,
        maximo: 80,
        inicial: nomeDeQuemEntrou,
        confirmar: 'Continuar',
      })
    )?.trim()
    setAssinando(null)
    // Without a name nothing is stored and the drawing is discarded, whether the question was
    // dismissed or answered with blanks.
    if (!nome) return
    const cargo = await pedirTexto({
      titulo: `Cargo de ${nome}`,
      mensagem: 'Aparece embaixo da assinatura, no crachá.',
      detalhes,
      rotulo: 'Cargo',
      umaLinha: true,
      maximo: 60,
      inicial: 'Administrador',
      confirmar: 'Guardar a assinatura',
    })
    await gravar(async () => {
      // A missing role does not stop the save: it goes as an empty string, and `gravarAssinatura`
      // then removes the role stored before.
      await gravarAssinatura(empresa.id, { nome, cargo: cargo ?? '', rubricaDataUrl }, nomeDeQuemEntrou)
      return `Assinatura de ${nome} guardada — daqui em diante todo crachá desta empresa já sai autenticado.`
    }, 'guardar a assinatura')
  }

  // Receives the state of the Eventos read so that a click made too early waits for it. Otherwise,
  // a config that has not arrived would be taken for one without a signature.
  const aproveitar = useDepoisDeLer(estadoDasLeituras({ carregando: !pronto, erro }), async (empresaId: string) => {
    // The defaults cover both a missing signature and one without name or role; only the drawing
    // is indispensable.
    const { nome = '', cargo = '', rubricaDataUrl } = eventos.assinaturaEmpresa ?? {}
    if (!rubricaDataUrl) {
      notify('Ainda não há assinatura salva no módulo Eventos.', 'error')
      // The notice has already said why, so null goes back in place of a success phrase.
      return null
    }
    await gravarAssinatura(empresaId, { nome, cargo, rubricaDataUrl }, nomeDeQuemEntrou)
    // The name may be empty in Eventos, and then the phrase falls back to a general description.
    return `Assinatura de ${nome || 'quem assina os termos'} aproveitada do módulo Eventos.`
  })

  // Stays below the hooks: React needs them called in the same order on each render, even when the
  // list goes from empty to filled.
  if (!empresas.length)
    return <Vazio titulo="Nenhuma empresa cadastrada" dica="A assinatura é de cada empresa empregadora." />
  return (
    <>
      <p className="text-sm text-slate-600">
        Sem a assinatura da empresa, os crachás de vigilante dela não são impressos (IN 340/2026).
      </p>
      <ul className="grid gap-3 md:grid-cols-2">
        {empresas.map(empresa => {
          // Also null when the stored drawing is not an embedded image, so such a company shows
          // the notice and the button to draw, not a broken picture.
          const assinatura = assinaturaDaEmpresa(config, empresa.id)
          return (
            <li key={empresa.id} className="cartao flex min-w-0 flex-col gap-3">
              <h3 className="text-sm font-semibold text-slate-900">{empresa.nome}</h3>
              {assinatura ? (
                <div className="flex items-center gap-4">
                  <img
                    src={assinatura.rubricaDataUrl}
                    alt={`Assinatura de ${assinatura.nome}`}
                    className="h-16 w-40 rounded-md border border-slate-200 bg-white object-contain p-1"
                  />
                  <p className="min-w-0 text-sm">
                    <span className="block truncate font-medium text-slate-900">{assinatura.nome}</span>
                    {assinatura.cargo && <span className="block truncate text-slate-700">{assinatura.cargo}</span>}
                    <span className="text-xs text-slate-600">Guardada em {diaBr(assinatura.atualizadaEm)}</span>
                  </p>
                </div>
              ) : (
                <p className="text-sm text-amber-800">Ainda não há assinatura guardada.</p>
              )}
              <div className="mt-auto flex flex-wrap gap-2">
                <Botao
                  variante="secundario"
                  icone={<PenLine aria-hidden size={16} />}
                  disabled={gravando}
                  onClick={() => setAssinando(empresa)}
                >
                  {assinatura ? 'Trocar a assinatura' : 'Desenhar a assinatura'}
                </Botao>
                <Botao
                  variante="fantasma"
                  disabled={gravando}
                  onClick={() => void gravar(() => aproveitar(empresa.id), 'aproveitar a assinatura')}
                >
                  Aproveitar a de Eventos
                </Botao>
              </div>
            </li>
          )
        })}
      </ul>
      {assinando && (
        <AssinaturaPad
          variante="escritorio"
          titulo="Assinatura da empresa"
          subtitulo={assinando.nome}
          confirmarLabel="Continuar"
          aoConfirmar={imagem => guardar(assinando, imagem)}
          aoCancelar={() => setAssinando(null)}
        />
      )}
    </>
  )
}
