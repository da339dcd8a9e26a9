/*
 * Shows the activation checklist, with the state of each step and a button for those that have an
 * action. The marca and vinculos come from the page context, and the publications awaiting
 * approval are read here; passosDaAtivacao turns them into steps and picks the next one. This
 * component only chooses icon, badge and what the button does.
 */
import { onde } from '@nuvem/cliente/banco'
import { Check, Circle, TriangleAlert } from 'lucide-react'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useCentralDoAmbiente } from './centralDoAmbiente'
import { passosDaAtivacao } from './passosDaAtivacao'

/**
 * Shared with the confirmation form, which puts it on its text field so that the checklist can
 * focus it.
 */
export const ID_DA_CONFIRMACAO = 'confirmacao-da-central'

const QUEM = { voce: 'Com você', contador: 'Com o contador', sistema: 'O sistema faz' }

/**
 * A step can be done and still show grey: feito is for when the Central is on, parado for when it
 * is off.
 */
const MARCAS = {
  feito: { Marca: Check, cor: 'text-emerald-600' },
  /** Com a Central desligada, nada do que se fez está a valer. */
  parado: { Marca: Check, cor: 'text-slate-400' },
  proximo: { Marca: TriangleAlert, cor: 'text-amber-600' },
  depois: { Marca: Circle, cor: 'text-slate-400' },
}

function TituloDoPasso({ estado, texto }: { estado: keyof typeof MARCAS; texto: string }) {
  const { Marca, cor } = MARCAS[estado]
  return (
    <p className="flex items-start gap-2 text-sm font-medium text-slate-900">
      <Marca aria-hidden size={16} className={juntarClasses('mt-0.5 shrink-0', cor)} />
      {texto}
    </p>
  )
}

export function ListaDaAtivacao() {
  const { marca, vinculos, semVinculos, tentarEmpresas, irPara } = useCentralDoAmbiente()
  const agoraMs = useAgora()
  const esperando = useCollection<{ id: string; origem?: string }>(
    'contabil_lotes',
    onde('situacao', '==', 'aguardando_aprovacao'),
  )
  // The page already shows this error, and without a reliable list the steps would claim that
  // nobody was invited. The return comes after the hooks because their order must not change
  // between renders.
  if (semVinculos) return null
  if (esperando.carregando) return <Esqueleto linhas={5} altura="h-12" />
  // Despite its name, tentarEmpresas remounts all the panels, so this read is repeated too.
  if (esperando.erro)
    return <ErroComTentar mensagem={mensagemDeErro(esperando.erro, 'ler as publicações')} aoTentar={tentarEmpresas} />

  // One waiting batch with this origin is enough; other waiting publications do not affect the
  // checklist.
  const linhaDeBaseEsperando = esperando.data.some(({ origem }) => origem === 'linha_de_base')
  const { passos, proximo } = passosDaAtivacao({ ...marca, vinculos, agoraMs, linhaDeBaseEsperando })
  // Only one step gets the amber mark and aria-current. If the Central is switched off after a
  // contador was invited, "ativar" becomes the next step and the invitation keeps a grey check. An
  // action aimed at configuracao focuses the field, since that tab is already open; any other
  // changes tab.
  return (
    <Cartao>
      <CartaoTitulo>Passo a passo</CartaoTitulo>
      <ol className="divide-y divide-slate-100">
        {passos.map(({ id, titulo, quem, feito, texto, acao }) => (
          <li
            key={id}
            aria-current={id === proximo ? 'step' : undefined}
            className="flex flex-wrap items-center gap-x-4 gap-y-2 py-2.5 last:pb-0"
          >
            <div className="min-w-0 flex-1 basis-80">
              <TituloDoPasso
                estado={feito ? (marca.acesso ? 'feito' : 'parado') : id === proximo ? 'proximo' : 'depois'}
                texto={titulo}
              />
              <p className="pl-6 text-sm text-slate-600">{texto}</p>
            </div>
            {!feito && <Selo tom={id === proximo ? 'atencao' : 'neutro'}>{QUEM[quem]}</Selo>}
            {acao && (
              <Botao
                variante="secundario"
                onClick={() =>
                  acao.aba === 'configuracao' ? document.getElementById(ID_DA_CONFIRMACAO)?.focus() : irPara(acao.aba)
                }
              >
                {acao.rotulo}
              </Botao>
            )}
          </li>
        ))}
      </ol>
    </Cartao>
  )
}
