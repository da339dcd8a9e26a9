/*
 * Draws the area of one client: a side column with the company picker and menu, and the chosen
 * screen beside it. The address is the source of truth for screen and company: the picker only
 * navigates, and useAreaDoEndereco reads the new address back into the area that the context hands
 * down. The link received as a prop is also placed on the signed-in actor, so that everything
 * below sees it there.
 */
import { ArrowLeftRight } from 'lucide-react'
import { type ReactNode, Suspense, useLayoutEffect, useMemo, useState } from 'react'
import { useParams } from 'react-router'
import { SincronizadorDaBase } from '@/data/base/SincronizadorDaBase'
import { formatarCnpj } from '@/data/texto/documento'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { ligarAtor } from '@/sessao/atual'
import { ContextoDeQuemEntrou, useAuth } from '@/sessao/contexto'
import { ErrorBoundary } from '@/shell/erros/ErrorBoundary'
import { useNavegar } from '@/shell/inicio/navegar'
import { useNomeNaAba } from '@/shell/inicio/tituloDaAba'
import { type ChaveDaTela, catalogoDasTelas, ehChaveDaTela, enderecoDaTela } from '../catalogo'
import { PERFIS } from '../convidar/perfis'
import type { VinculoDoContador } from '../tipos'
import { type AreaDoContador, ContextoDaArea } from './area'
import { abrirCliente } from './chamadas'
import { MenuDaArea } from './MenuDaArea'
import { telasDaArea } from './telasDaArea'
import { casca } from './textos'

/** O contador não lê o próprio vínculo: a página o recebe da situação, e com ele pede só o que o servidor lhe dá. */
function ComOVinculo({ vinculo, children }: { vinculo: VinculoDoContador; children: ReactNode }) {
  // The outer session is copied, not changed, so the link exists only below this provider. A null
  // actor stays null. The memo keeps the value's identity between renders; without it each render
  // would run the layout effect again and redraw every consumer of the context.
  const entrada = useAuth()
  const comVinculo = useMemo(
    () => ({ ...entrada, ator: entrada.ator && { ...entrada.ator, vinculo } }),
    [entrada, vinculo],
  )
  // A layout effect runs before the ordinary effects of the same commit, so children that start
  // reading in useEffect find the actor with its link already connected.
  useLayoutEffect(() => ligarAtor(comVinculo.ator), [comVinculo])
  return <ContextoDeQuemEntrou value={comVinculo}>{children}</ContextoDeQuemEntrou>
}

function useAreaDoEndereco(vinculo: VinculoDoContador): AreaDoContador {
  // Only the first segment of the splat counts: 'painel/x' gives 'painel'. Splitting an empty
  // string still yields one item, which is why the assertion holds, and an unknown key falls back
  // to 'painel'.
  const chave = (useParams()['*'] ?? '').split('/')[0]!
  const tela = ehChaveDaTela(chave) ? chave : 'painel'
  const pedida = useParametrosDaUrl()[0].get('empresa')
  // The company in the address is accepted only if the link lists it. With companies ['a', 'b'],
  // '?empresa=b' gives 'b', while '?empresa=z' or no parameter gives 'a'; a link with no companies
  // gives an empty string.
  const empresaId = vinculo.empresas.find(id => id === pedida) ?? vinculo.empresas[0] ?? ''
  const [sinalDeReler, setSinal] = useState(0)
  return useMemo(
    () => ({
      orgId: vinculo.orgId,
      tela,
      empresaId,
      vinculo,
      sinalDeReler,
      empresaNome: vinculo.empresasInfo[empresaId]?.nome || empresaId,
      empresaCnpj: vinculo.empresasInfo[empresaId]?.cnpj ?? '',
      responsavel: vinculo.perfil === 'responsavel',
      // Raising the counter yields a new area object, so consumers of the context render again and
      // can use sinalDeReler as an effect dependency.
      reler: () => setSinal(sinal => sinal + 1),
    }),
    [vinculo, tela, empresaId, sinalDeReler],
  )
}

function TelaPelaChave({ tela }: { tela: ChaveDaTela }) {
  // The table is indexed by a key already checked in useAreaDoEndereco. Suspense sits around the
  // screen alone, so the column and menu stay visible while it loads.
  const Tela = telasDaArea[tela]
  return (
    <Suspense fallback={<Esqueleto linhas={6} altura="h-10" />}>
      <Tela />
    </Suspense>
  )
}

export function AreaDoCliente({ vinculo, temOutros }: { vinculo: VinculoDoContador; temOutros: boolean }) {
  const area = useAreaDoEndereco(vinculo)
  const { tela, empresaId, empresaNome, empresaCnpj } = area
  const navegar = useNavegar()
  useNomeNaAba(`${catalogoDasTelas[tela].titulo} · ${empresaNome}`)
  return (
    <ComOVinculo vinculo={vinculo}>
      <ContextoDaArea value={area}>
        <SincronizadorDaBase />
        <div className="flex flex-1 max-lg:flex-col">
          <aside className="flex shrink-0 flex-col gap-3 border-slate-200 bg-white p-4 max-lg:border-b lg:w-64 lg:border-r">
            <div className="flex flex-wrap items-center justify-between gap-2">
              <p className="min-w-0">
                <span className="block truncate font-semibold text-slate-900">{vinculo.orgNome}</span>
                <span className="text-xs text-slate-600">{PERFIS[vinculo.perfil].nome}</span>
              </p>
              {temOutros && (
                <Botao
                  variante="secundario"
                  icone={<ArrowLeftRight aria-hidden size={16} />}
                  onClick={() => abrirCliente(null)}
                >
                  {casca.trocarCliente}
                </Botao>
              )}
            </div>
            <div className="flex flex-col gap-1">
              <Selecao
                aria-label="Empresa"
                value={empresaId}
                aoEscolher={empresa => navegar(enderecoDaTela(tela, { empresa }))}
                opcoes={vinculo.empresas.map(id => ({ id, nome: vinculo.empresasInfo[id]?.nome || id }))}
              />
              {empresaCnpj && <p className="text-xs text-slate-600 tabular-nums">CNPJ {formatarCnpj(empresaCnpj)}</p>}
            </div>
            <MenuDaArea />
          </aside>
          <main className="min-w-0 flex-1">
            <Pagina>
              {/* O que se digitou para uma empresa nunca passa para a outra. */}
              <ErrorBoundary key={`${tela} ${empresaId}`}>
                <TelaPelaChave tela={tela} />
              </ErrorBoundary>
            </Pagina>
          </main>
        </div>
      </ContextoDaArea>
    </ComOVinculo>
  )
}
