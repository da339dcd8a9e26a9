/*
 * Shows, for one company at a time, a card per operator and the panel of the one that is open. The
 * address holds the company, operator and tab: choosing any of them navigates, and the new address
 * comes back as the destination that gets drawn. Edits travel the other way, through mudar into
 * the parameters draft, whose values are compared with the saved ones to flag what is unsaved.
 * Once the companies are loaded, a hook scrolls to the field the address names.
 */
import { useEffect, useRef } from 'react'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { BlocoDosParametros } from '@/folha/parametros/tela/BlocoDosParametros'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import { useEmpresa } from '@/sessao/empresa'
import { ApisDaEmpresa } from '../../acompanhar/api/ApisDaEmpresa'
import { dadosDaOperadoraDaEmpresa, soOsAjustes } from '../dadosDaEmpresa'
import { type DestinoNosParametros, lerDestinoNosParametros, linkParaOsParametros } from '../destinoEmParametros'
import { estadoDaOperadora, operadoraMudou } from '../estadoDaOperadora'
import { CODIGOS_DAS_OPERADORAS, OPERADORAS } from '../operadoras'
import type { CodigoDaOperadora, DadosDaOperadora } from '../tipos'
import { CartaoDaOperadora } from './CartaoDaOperadora'
import { idDoCampo } from './EditorDoCampo'
import { PainelDaOperadora } from './PainelDaOperadora'
import { TestesDasFornecedoras } from './pedidosTeste'
import { useUsoDasOperadoras } from './useUsoDasOperadoras'

const BLOCO = 'dados-das-operadoras'

/** Quem chega por um link cai no campo que ele aponta; sem campo, no bloco. */
function useIrAoDestino(destino: DestinoNosParametros | null, pronto: boolean) {
  // The location key changes on every navigation, so following the same link twice scrolls and
  // focuses again even though the field is the same.
  const visita = useLocation().key
  // True just for a visit that began with a destination. It is cleared after the first run, so
  // opening a card later, which names no field, does not pull the page back to the top of the
  // block.
  const chegando = useRef(destino !== null)
  const chave = destino?.campo
  useEffect(() => {
    // Until the companies are loaded the fields are not on the page, and looking one up by id
    // would find nothing.
    if (!pronto || !visita) return
    const campo = chave ? document.getElementById(idDoCampo(chave)) : null
    // A field inside a closed details element has no position and cannot take focus, so the fold
    // is opened before scrolling.
    const dobra = campo?.closest('details')
    if (dobra) dobra.open = true
    if (campo) campo.scrollIntoView({ block: 'center' })
    else if (chegando.current) document.getElementById(BLOCO)?.scrollIntoView({ block: 'start' })
    // The field is already centred; without preventScroll the browser could move the page a second
    // time.
    campo?.focus({ preventScroll: true })
    chegando.current = false
  }, [pronto, visita, chave])
}

interface Props extends PropsDaAba {
  empresas: readonly Empresa[]
  destino: DestinoNosParametros
  irA: (destino: DestinoNosParametros) => void
}

function OperadorasDaEmpresa({ form, mudar, empresas, destino: { empresaId, operadora, aba }, irA }: Props) {
  // The saved values, as opposed to the draft in form. They serve only to tell whether an operator
  // has unsaved changes.
  const guardados = useParametrosDP().config.operadorasPorEmpresa?.[empresaId] ?? {}
  const usos = useUsoDasOperadoras(empresaId, form.tarifasVT)
  // Resolved from the draft, so cards and panel react while the user types. When the origin is
  // 'legado' the values come from the old shared data, and the note offers to copy them into this
  // company.
  const resolvidos = dadosDaOperadoraDaEmpresa({
    empresaId,
    empresas,
    porEmpresa: form.operadorasPorEmpresa,
    legado: form.apb,
  })
  const edicao = {
    proprios: form.operadorasPorEmpresa?.[empresaId] ?? {},
    // Each edit is a partial nested under this company's id, so callers pass just the fields they
    // change and need not know which company they are in.
    mudar: (parte: DadosDaOperadora) => mudar({ operadorasPorEmpresa: { [empresaId]: parte } }),
  }
  // Usage may not be available yet; null is passed on then, instead of a made-up count.
  const estadoDe = (layout: CodigoDaOperadora) =>
    estadoDaOperadora(layout, resolvidos, form.patPorEmpresa?.[empresaId], usos?.get(layout) ?? null)
  // Pressing the open card closes it: with 'vr' open, its card navigates to operadora null. Moving
  // to another operator resets the tab to null, and a null tab, or one the operator does not have,
  // falls back to 'essencial'. The key on the panel remounts it per operator, so local state does
  // not leak between them.
  return (
    <>
      {resolvidos.ok && resolvidos.origem === 'legado' && (
        <NotaDoFormulario tom="atencao">
          <p className="mb-2">
            Esta empresa usa os dados antigos, um só para o ambiente. Ao preencher qualquer campo aqui, passam a valer
            só os dela.
          </p>
          <Botao
            variante="secundario"
            onClick={() => edicao.mudar({ ...soOsAjustes(resolvidos.dados), homologado: resolvidos.dados.homologado })}
          >
            Copiar os dados antigos para esta empresa
          </Botao>
        </NotaDoFormulario>
      )}
      <div className="grid grid-cols-2 gap-2 xl:grid-cols-3">
        {CODIGOS_DAS_OPERADORAS.map(layout => (
          <CartaoDaOperadora
            key={layout}
            layout={layout}
            estado={estadoDe(layout)}
            aberto={layout === operadora}
            mudou={operadoraMudou(layout, edicao.proprios, guardados)}
            aoApertar={() => irA({ empresaId, operadora: layout === operadora ? null : layout, aba: null })}
          />
        ))}
      </div>
      {operadora && (
        <PainelDaOperadora
          key={operadora}
          {...edicao}
          empresaId={empresaId}
          layout={operadora}
          aba={aba && OPERADORAS[operadora].abas.includes(aba) ? aba : 'essencial'}
          aoEscolherAba={nova => irA({ empresaId, operadora, aba: nova })}
          efetivos={resolvidos.ok ? resolvidos.dados : edicao.proprios}
          estado={estadoDe(operadora)}
        />
      )}
      <TestesDasFornecedoras {...edicao} />
      <ApisDaEmpresa empresaId={empresaId} />
    </>
  )
}

/** A empresa, a operadora e o assunto abertos ficam no endereço: é por ele que os pedidos trazem alguém até aqui. */
export function BlocoDasOperadoras(props: PropsDaAba) {
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  const { data, carregando, erro } = useCollection('empresas')
  const navegar = useNavigate()
  const pedido = lerDestinoNosParametros(useSearchParams()[0])
  useIrAoDestino(pedido, !carregando && empresasVisiveis.length > 0)

  // A company without the ativo field counts as active; only an explicit false removes it.
  const ativas = data.filter(({ ativo }) => ativo !== false)
  // The selector offers companies that are both active and visible to the user. The full active
  // list still goes down to OperadorasDaEmpresa.
  const aEscolher = ativas.filter(({ id }) => empresasVisiveis.some(visivel => visivel.id === id))
  // The company in the address wins over the one selected in the session. If the winner is not in
  // the list this is undefined, and the first company is shown with no operator open.
  const empresa = aEscolher.find(({ id }) => id === (pedido?.empresaId ?? empresaSelecionada))
  // Um link de outra empresa não pode abrir o campo da primeira da lista: o dado iria para a errada.
  const destino =
    pedido && empresa ? pedido : { empresaId: (empresa ?? aEscolher[0])?.id ?? '', operadora: null, aba: null }
  // Replacing the history entry keeps the back button leading to the previous page instead of
  // walking through every card and tab opened here.
  const irA = (novo: DestinoNosParametros) => void navegar(linkParaOsParametros(novo), { replace: true })
  return (
    <BlocoDosParametros
      id={BLOCO}
      titulo="Dados das operadoras"
      ajuda="O que cada operadora precisa saber da empresa para aceitar o arquivo do pedido."
    >
      {erro ? (
        <ErroComTentar mensagem="Não consegui ler as empresas." />
      ) : carregando ? (
        <Esqueleto linhas={2} altura="h-24" />
      ) : !destino.empresaId ? (
        <NotaDoFormulario>Nenhuma empresa cadastrada.</NotaDoFormulario>
      ) : (
        <>
          {pedido && !empresa && (
            <NotaDoFormulario tom="atencao">A empresa do link está inativa, ou fora do seu acesso.</NotaDoFormulario>
          )}
          <CampoForm label="Empresa" className="max-w-md">
            <Selecao
              ordenar
              value={destino.empresaId}
              aoEscolher={empresaId => irA({ ...destino, empresaId, campo: null })}
              opcoes={aEscolher}
            />
          </CampoForm>
          <OperadorasDaEmpresa key={destino.empresaId} {...props} empresas={ativas} destino={destino} irA={irA} />
        </>
      )}
    </BlocoDosParametros>
  )
}
