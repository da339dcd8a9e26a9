/*
 * Sets which model each payslip type uses by default, either for all companies or for a single
 * one. The scope picked at the top is shared by the rows, and each row reads its own choice from
 * the settings, builds the options for its type and saves as soon as one is picked. Under the
 * selector it shows the model that really applies after the fallbacks are resolved.
 */
import { CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { modeloQueVale, padraoEscolhido, TODAS_AS_EMPRESAS } from '../papel/configDeContracheques'
import { MODELOS_DE_CONTRACHEQUE } from '../papel/modelos'
import { acharModelo, modeloDeFabrica, serveAoTipo } from '../papel/modelosDaEmpresa'
import { LISTA_DE_TIPOS, TIPOS_DA_CENTRAL, type TipoDaCentral } from './tiposDaCentral'
import type { PropsDaAba } from './useCadastros'

function LinhaDoTipo({ tipo, onde, ajustes, podeMexer }: PropsDaAba & { tipo: TipoDaCentral; onde: string }) {
  const { gravar, gravando: salvando } = useGravacao()
  const { rotulo, origem, situacao, tela } = TIPOS_DA_CENTRAL[tipo]
  const { modelos = [] } = ajustes.cfg
  const geral = onde === TODAS_AS_EMPRESAS
  // The empty string means no choice at this scope and matches the id of the first option.
  const escolhido = padraoEscolhido(ajustes, onde, tipo) ?? ''
  // A default may outlive its model, so the stored id is checked against the models that still
  // exist.
  const apagado = !!escolhido && !acharModelo(escolhido, modelos)
  // The first option means something different by scope: the factory model under the general
  // default, the general default under a company. Company models follow in name order, then the
  // factory ones in their numbered order. A deleted choice gets an entry of its own only for a
  // company, because there the empty option would wrongly announce the general default.
  const opcoes = [
    { id: '', nome: geral ? `De fábrica (${modeloDeFabrica(tipo).nome})` : 'O padrão geral' },
    ...modelos
      .filter(({ base }) => serveAoTipo(base, tipo))
      .map(({ id, nome }) => ({ id, nome: `${nome} (da empresa)` }))
      .sort((a, b) => compararTexto(a.nome, b.nome)),
    ...MODELOS_DE_CONTRACHEQUE.filter(({ tipos }) => tipos.includes(tipo)).map(({ id, numero, nome }) => ({
      id,
      nome: `${numero}. ${nome}`,
    })),
    ...(apagado && !geral ? [{ id: escolhido, nome: 'Modelo apagado (vale o de fábrica)' }] : []),
  ]

  // The empty option is saved as null, which clears the choice for this scope. The scope goes as a
  // list of one, so no other company is changed by this call.
  const escolher = (id: string) =>
    gravar(async () => {
      await ajustes.salvarPadrao([onde], tipo, id || null)
      return 'Padrão gravado.'
    }, 'gravar o padrão')

  // With the general scope a deleted choice is shown as the empty option, since both lead to the
  // factory model. The selector is locked while a save is running, so two choices for the same row
  // cannot overlap.
  return (
    <li className="grid gap-x-6 gap-y-2 p-4 text-sm text-slate-600 sm:grid-cols-[1fr_20rem]">
      <div>
        <p className="font-semibold text-slate-900">{rotulo}</p>
        <p>{origem}</p>
        <p>
          {situacao === 'central' && <CircleCheck size={14} aria-hidden className="mr-1 inline text-emerald-600" />}
          {situacao === 'central' ? 'Sai aqui, depois de fechado em ' : 'O que o sistema calcula se imprime em '}
          <LinkDeRota to={tela.rota}>{tela.rotulo}</LinkDeRota>.
        </p>
      </div>
      <div className="min-w-0">
        <Selecao
          aria-label={`Modelo padrão — ${rotulo}`}
          value={apagado && geral ? '' : escolhido}
          ordenar={false}
          disabled={salvando || !podeMexer}
          aoEscolher={escolher}
          opcoes={opcoes}
        />
        <p className="mt-1 text-xs">Vale hoje: {modeloQueVale(ajustes, onde, tipo).nome}</p>
      </div>
    </li>
  )
}

export function AbaDosTipos(props: PropsDaAba) {
  // Changing the scope does not remount the rows, whose key is the type; they simply recompute
  // their options and choice for the new scope.
  const [onde, setOnde] = useState(TODAS_AS_EMPRESAS)
  return (
    <>
      <div className="grid items-end gap-x-6 gap-y-2 sm:grid-cols-[20rem_1fr]">
        <CampoForm label="Padrões de">
          <Selecao aria-label="Padrões de qual empresa" value={onde} ordenar={false} aoEscolher={setOnde}>
            <option value={TODAS_AS_EMPRESAS}>Todas as empresas (padrão geral)</option>
            {props.cadastros.empresas.map(({ id, nome }) => (
              <option key={id} value={id}>
                {nome}
              </option>
            ))}
          </Selecao>
        </CampoForm>
        <p className="text-sm text-slate-600">
          A empresa sem padrão próprio usa o geral; sem nenhum, vale o de fábrica. Para criar um modelo com a cara da
          empresa, use{' '}
          <LinkDeRota replace to="?aba=modelos">
            Modelos e layout
          </LinkDeRota>
          .
        </p>
      </div>
      <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 bg-white">
        {LISTA_DE_TIPOS.map(tipo => (
          <LinhaDoTipo key={tipo} {...props} tipo={tipo} onde={onde} />
        ))}
      </ul>
    </>
  )
}
