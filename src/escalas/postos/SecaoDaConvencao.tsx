/*
 * Draws the form section where a posto's collective agreement is chosen for each category, once a
 * state is settled. SecaoDaConvencao loads the agreements, adds the ones convencoesSoDosVales
 * derives from the benefit policies, and hands both lists to one ConvencaoDaCategoria per
 * category. That component builds the options for the state and writes the chosen id into
 * form.convencoes, a map keyed by category. The state picked here only filters the options: it
 * lives in local state and isn't written to the form. While the table loads, or after an error, no
 * selector is drawn.
 */
import { useState } from 'react'
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import { useParametrosDP } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { hoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import {
  CATEGORIAS_DO_POSTO,
  type CategoriaDoPosto,
  convencoesCandidatas,
  convencoesSoDosVales,
  pisoDeReferencia,
} from './convencoesDoPosto'
import { lugarDoPosto, type PropsDaSecao } from './formularioDoPosto'
import { SelecaoDaUf } from './SelecaoDaUf'

function PisoDeHoje({ convencao, categoria }: { convencao: ConvencaoDaBiblioteca; categoria: CategoriaDoPosto }) {
  const { registroMediador, fonteUrl = '' } = convencao
  // The first seven characters of the day are its month, so '2025-03-14' asks for the floor of
  // '2025-03'. A missing or zero floor reads as 'sem piso cadastrado'.
  const piso = pisoDeReferencia(convencao, categoria, hoje().slice(0, 7))
  return (
    <>
      {piso ? `piso hoje: ${formatarCentavos(piso)}` : 'sem piso cadastrado'}
      {registroMediador && ` · ${registroMediador}`}{' '}
      {/^https?:\/\//i.test(fonteUrl) && (
        <a href={fonteUrl} target="_blank" rel="noreferrer" className="text-marca-700 underline">
          ver
        </a>
      )}
    </>
  )
}

interface PropsDaCategoria extends Omit<PropsDaSecao, 'erros'> {
  categoria: CategoriaDoPosto
  uf: string
  convencoes: readonly ConvencaoDaBiblioteca[]
  soDosVales: ReturnType<typeof convencoesSoDosVales>
}

function ConvencaoDaCategoria({ form, mudar, categoria, uf, convencoes, soDosVales }: PropsDaCategoria) {
  const nome = NOMES_DAS_CATEGORIAS[categoria]
  const candidatas = [
    ...convencoesCandidatas(convencoes, uf, categoria, hoje().slice(0, 7)),
    ...soDosVales.filter(outra => outra.uf === uf && outra.categoria === categoria),
  ]
  // Splits the map into this category's id and the rest so aoEscolher can rebuild it. A new choice
  // puts the key back; the empty choice sends only the rest, so the key disappears instead of
  // being stored as ''.
  const { [categoria]: escolhidaId = '', ...outras } = form.convencoes
  // Kept apart from escolhida because it picks the hint: an agreement from the table shows its
  // floor, one found only in soDosVales shows that it decides the vales and not the floor.
  const daTabela = convencoes.find(({ id }) => id === escolhidaId)
  const escolhida = daTabela ?? soDosVales.find(({ id }) => id === escolhidaId)
  // A já escolhida continua à vista, ainda que seja de outro ano ou de outro estado.
  const opcoes = escolhida && !candidatas.includes(escolhida) ? [...candidatas, escolhida] : candidatas
  // Counts candidatas, not opcoes, so a chosen agreement kept from another state doesn't make one
  // candidate look like several. With two candidates and nothing chosen, the empty option asks for
  // a choice and the warning appears.
  const varias = candidatas.length > 1
  if (!opcoes.length)
    return (
      <NotaDoFormulario>
        {nome}: nenhuma convenção cadastrada para {uf}. Sem ela, o sistema não confere o piso desta categoria.
      </NotaDoFormulario>
    )
  return (
    <>
      <CampoForm
        label={nome}
        hint={
          daTabela ? (
            <PisoDeHoje convencao={daTabela} categoria={categoria} />
          ) : (
            escolhida && 'Fora da tabela: decide os vales, não o piso.'
          )
        }
      >
        <Selecao
          value={escolhidaId}
          aoEscolher={valor => mudar({ convencoes: { ...outras, ...(valor && { [categoria]: valor }) } })}
          vazio={varias ? '— escolha a base —' : '— não se aplica a este posto —'}
          opcoes={opcoes.map(({ id, nome, municipios }) => ({
            id,
            nome: `${nome} (${municipios?.length ? `${municipios.length} mun.` : 'estado inteiro'})`,
          }))}
        />
      </CampoForm>
      {varias && !escolhida && (
        <NotaDoFormulario tom="atencao">
          {uf} tem {candidatas.length} convenções de {nome.toLowerCase()}. Qual vale aqui é decisão do jurídico — o
          sistema não escolhe sozinho.
        </NotaDoFormulario>
      )}
    </>
  )
}

export function SecaoDaConvencao({ form, mudar }: PropsDaSecao) {
  const { convencoes, carregando, erro } = useConvencoes()
  const soDosVales = convencoesSoDosVales(useParametrosDP().config.politicasBeneficio, convencoes)
  // Frozen at mount, since useState ignores its argument on later renders. Read afresh each time,
  // it could move the state selector whenever a choice below is changed or cleared.
  const [primeiraId] = useState(Object.values(form.convencoes)[0])
  const [escolhido, escolher] = useState<string>()
  // The user's pick wins, then the state of the first agreement saved, then the posto's own place.
  // Because ?? passes over only null and undefined, picking the blank state keeps '' and shows the
  // note asking for one. The lookup runs on every render, so it can succeed once the agreements
  // arrive.
  const uf =
    escolhido ?? [...convencoes, ...soDosVales].find(({ id }) => id === primeiraId)?.uf ?? lugarDoPosto(form).uf
  return (
    <SecaoDoFormulario id="convencao" titulo="Convenção coletiva deste posto">
      {erro ? (
        <Aviso gravidade="impede">
          Não consegui ler a tabela de convenções. {erro} Enquanto isso, o sistema não confere piso neste posto: prefere
          dizer que não sabe a ficar verde sem ter olhado.
        </Aviso>
      ) : carregando ? (
        <Esqueleto linhas={2} altura="h-10" />
      ) : (
        <>
          <CampoForm label="Estado onde o posto fica" className="sm:w-56">
            <SelecaoDaUf vazia="— selecione —" value={uf} onChange={({ target }) => escolher(target.value)} />
          </CampoForm>
          {uf ? (
            CATEGORIAS_DO_POSTO.map(categoria => (
              <ConvencaoDaCategoria
                key={categoria}
                form={form}
                mudar={mudar}
                categoria={categoria}
                uf={uf}
                convencoes={convencoes}
                soDosVales={soDosVales}
              />
            ))
          ) : (
            <NotaDoFormulario>Selecione o estado para ver as convenções que valem lá.</NotaDoFormulario>
          )}
        </>
      )}
    </SecaoDoFormulario>
  )
}
